import { useCallback, useState } from 'react';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { useUpdateMilestone } from '../../core/data/milestones/milestones.ts';

type Change = { milestone: Milestone; nextStatus: MilestoneStatus };

/** A status that was chosen for one of these milestones and waits for its confirmation. */
export function useStatusChange(projectId: string, milestones: readonly Milestone[]) {
  const { mutateAsync: update, isPending } = useUpdateMilestone(projectId);
  const [change, setChange] = useState<Change>();
  const [opened, setOpened] = useState(false);
  // After a refusal the list has been read again, and the next attempt starts from what it shows.
  const milestone = milestones.find(({ id }) => id === change?.milestone.id) ?? change?.milestone;

  const ask = useCallback((milestone: Milestone, nextStatus: MilestoneStatus) => {
    setChange({ milestone, nextStatus });
    setOpened(true);
  }, []);

  return {
    /** Stays while the dialog closes. */
    dialog: change && milestone && { milestone, nextStatus: change.nextStatus, opened, isPending },
    ask,
    close: () => setOpened(false),
    confirm: async (statusReason: string) => {
      if (!change || !milestone) return;
      const payload = { status: change.nextStatus, expectedStatus: milestone.status, statusReason };
      await update({ id: milestone.id, payload });
      setOpened(false);
    },
  };
}
