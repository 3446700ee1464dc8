import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { translate } from '../../errors/translate.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { changeSeenRecord, type SeenChange } from '../writes/change-seen-record.ts';
import { useKeptWrite } from '../writes/use-kept-write.ts';
import { shownMilestoneDate } from './milestone-dates.ts';
import { flowChartSnapshotsKey, milestoneKeys } from './milestone-keys.ts';
import type { Milestone, MilestoneContent, MilestoneStatus } from './milestone-records.ts';
import {
  fetchMilestone,
  fetchMilestoneHistory,
  MILESTONE_STATUS_KEYS,
  updateMilestone,
} from './milestones.ts';

export type MilestoneChange = SeenChange<Milestone, MilestoneContent> & {
  /** Why the status changes. */
  statusReason?: string;
};

const conflict = 'api.error.milestone.versionConflict';

async function changeMilestone(
  client: QueryClient,
  { seen, change, statusReason }: MilestoneChange,
): Promise<Milestone> {
  const { id, projectId } = seen;
  // The service compares the status alone, and would take an outdated text for a new one.
  const isUnguarded = Object.keys(change).some((field) => field !== 'status');
  let isReasonSent = !statusReason;
  const stored = await changeSeenRecord(client, {
    group: id,
    recordId: id,
    seen: contentOf(seen),
    version: seen.status,
    change,
    unguarded: isUnguarded ? conflict : undefined,
    read: async () => requireData((await fetchMilestone(id, projectId)).data),
    fieldsOf: contentOf,
    versionOf: ({ status }) => status,
    send: async (content, expectedStatus) => {
      const body = content.status ? { ...content, expectedStatus, statusReason } : content;
      const milestone = requireData((await updateMilestone(id, projectId, body)).data);
      isReasonSent ||= content.status !== undefined;
      return milestone;
    },
  });
  if (isReasonSent) return stored;
  // The status was there already: by this user, whose reply was lost, or by somebody else with another reason.
  const { data: changes } = requireData((await fetchMilestoneHistory(id, projectId)).data);
  if (changes.some(({ reason }) => reason === statusReason)) return stored;
  throw new RequestFailure('The status was changed by somebody else', {
    status: 409,
    data: { messageKey: conflict },
  });
}

/** Stored dates may carry a time, which no form shows. */
const contentOf = ({ title, description, status, startDate, endDate }: Milestone): MilestoneContent => ({
  title,
  description,
  status,
  startDate: shownMilestoneDate(startDate) ?? null,
  endDate: shownMilestoneDate(endDate) ?? null,
});

function milestoneSaving(client: QueryClient) {
  const refresh = ({ id, projectId }: Milestone) => [
    milestoneKeys.project(projectId),
    milestoneKeys.detail(id, projectId),
  ];
  return {
    mutationFn: (change: MilestoneChange) => changeMilestone(client, change),
    onSuccess: (milestone: Milestone, { change }: MilestoneChange) => {
      const { id, projectId } = milestone;
      return invalidate(
        client,
        ...refresh(milestone),
        milestoneKeys.histories(id, projectId),
        // The service archives the flow chart of a completed milestone.
        ...(change.status === 'DONE' ? [flowChartSnapshotsKey(projectId)] : []),
      );
    },
    // It may have been changed elsewhere, which the user has to see.
    onError: (_error: Error, { seen }: MilestoneChange) => void invalidate(client, ...refresh(seen)),
  };
}

/** For a form that keeps what was entered. */
export function useUpdateMilestone() {
  const saving = milestoneSaving(useQueryClient());
  return useMutation({
    ...saving,
    onError: (error, variables) => {
      showApiErrorModal(error);
      saving.onError(error, variables);
    },
  });
}

const nameOf = (status: unknown): string =>
  translate(MILESTONE_STATUS_KEYS[status as MilestoneStatus], String(status));

/** For a status that is chosen without a form. */
export function useMoveMilestone() {
  return useKeptWrite({
    ...milestoneSaving(useQueryClient()),
    what: ({ seen, change }) => `${seen.title} · ${nameOf(change.status)}`,
    nameOf,
    choiceOf: ({ seen }) => `milestone ${seen.id}`,
  });
}
