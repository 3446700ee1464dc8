import { useCallback } from 'react';
import { announce } from '../../core/controls/news/announce.ts';
import { useUpdateMilestone } from '../../core/data/milestones/change-milestone.ts';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { ChangedMeanwhile } from '../../core/errors/changed-meanwhile.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';

/** The milestone is the one that the user saw when choosing. */
type Change = { milestone: Milestone; nextStatus: MilestoneStatus };

/** A status that was chosen for a milestone and waits for its confirmation. */
export function useStatusChange() {
  const { t } = useTranslation();
  const { mutateAsync: update, isPending } = useUpdateMilestone();
  const [change, setChange] = useKeptPlace<Change | undefined>('changed milestone', undefined);
  const [opened, setOpened] = useKeptPlace('milestone status dialog', false);

  const ask = useCallback(
    (milestone: Milestone, nextStatus: MilestoneStatus) => {
      setChange({ milestone, nextStatus });
      setOpened(true);
    },
    [setChange, setOpened],
  );

  async function confirm(statusReason: string): Promise<void> {
    if (!change) return;
    const { milestone, nextStatus } = change;
    try {
      await update({ seen: milestone, change: { status: nextStatus }, statusReason });
      setOpened(false);
      const status = t(MILESTONE_STATUS_KEYS[nextStatus]);
      announce(t('milestones.statusChanged', { title: milestone.title, status }));
    } catch (error) {
      // The dialog then shows what somebody else has set, and the next attempt is meant to change that.
      if (error instanceof ChangedMeanwhile)
        setChange({ nextStatus, milestone: { ...milestone, ...error.theirs } });
      throw error;
    }
  }

  return {
    /** Stays while the dialog closes. */
    dialog: change && { ...change, opened, isPending },
    ask,
    close: () => setOpened(false),
    confirm,
  };
}
