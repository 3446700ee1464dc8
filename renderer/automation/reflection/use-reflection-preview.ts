/*
 * Reads what an attempt's result would change in a chosen record, and offers the mutation that
 * applies it. The mutation gives storeOnce a way to find an entry that an earlier try may have
 * left in the run, and a way to send the request. Both rely on the values reviewed at the first
 * try. The test results are refreshed after the mutation, whether it succeeded or failed.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { automationQueryKeys } from '../../core/data/mobile-runs/automation-query-keys.ts';
import { mobileAutomationApi } from '../../core/data/mobile-runs/mobile-automation-api.ts';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import type {
  ReflectionReply,
  ReflectionRequest,
  ReflectionSelection,
} from '../../core/data/mobile-runs/reflection-records.ts';
import { refreshTestResults } from '../../core/data/test-records/refresh-test-results.ts';
import { storeOnce } from '../../core/data/writes/store-once.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { DESKTOP_QUERY_DEFAULTS } from '../../core/transport/desktop-scope.ts';

/**
 * What a try has to remember. The entries are the reflections that the run had by then, which lets
 * findApplied tell a new one from those already there.
 */
type Attempt = {
  reviewed: Omit<ReflectionRequest, 'memo'>;
  memo: string | undefined;
  entries: MobileRun['reflections'];
};

/** With the note that was stored. */
type Applied = ReflectionReply & { memo: string | undefined };

/** What an attempt's result would change in a record, and the mutation that applies it. */
export function useReflectionPreview(run: MobileRun, selection: ReflectionSelection, enabled: boolean) {
  const { projectId, id: runId } = run;
  const scope = useDesktopScope();
  const client = useQueryClient();
  const refresh = () => refreshTestResults(client, scope);

  // The selection is part of the key, so each target has its own cached preview, and nothing is
  // requested until all of its values are filled in.
  const preview = useQuery({
    ...DESKTOP_QUERY_DEFAULTS,
    queryKey: [...automationQueryKeys.root(scope, projectId), 'reflection-preview', runId, selection],
    queryFn: async () => {
      const reply = await mobileAutomationApi.reflectionPreview(runId, selection);
      // A reply about another project, run, record, attempt or runner becomes a query error, so it
      // can't be shown or confirmed as the preview of this selection.
      const isAskedFor =
        reply.projectId === projectId &&
        reply.runId === runId &&
        reply.recordId === selection.testCaseRecordId &&
        reply.attemptId === selection.attemptId &&
        reply.testRunnerId === selection.testRunnerId;
      if (!isAskedFor) throw new Error('REFLECTION_CONTEXT_MISMATCH');
      return reply;
    },
    enabled: enabled && Object.values(selection).every(Boolean),
  });
  const apply = useMutation({
    // The memo is split off because it isn't among the reviewed values. A retry sends the current
    // memo with the first try's reviewed values, and an empty memo is left out of the request.
    mutationFn: ({ memo, ...reviewed }: ReflectionRequest) =>
      storeOnce<Attempt, Applied>(client, {
        name: ['reflection', runId, selection],
        known: { reviewed, memo, entries: run.reflections },
        // If the entry found set PASSED and the preview now gives PASSED as the previous status,
        // the entry still stands and counts as the result. If the preview gives FAILED there, the
        // result is undefined.
        find: async (first) => {
          const applied = await findApplied(runId, scope.userId, first);
          // Somebody may have judged the record anew since.
          return applied?.newStatus === preview.data?.previousStatus ? applied : undefined;
        },
        // Versions that were read since may already be those of the lost attempt.
        send: async (first) => ({
          ...(await mobileAutomationApi.reflect(runId, { ...first.reviewed, ...(memo && { memo }) })),
          memo,
        }),
      }),
    // Runs after a failure too, since a request whose answer was lost may still have been stored.
    // The refresh isn't returned, so the mutation doesn't stay pending for it.
    onSettled: () => void refresh(),
  });
  return { preview, apply, refresh };
}

/**
 * Reads the run anew and takes the first reflection of the same attempt, by the same user, whose
 * id wasn't known at the first try. If r1 was known and the run now holds r1 and r2, r2 is the
 * match. Without a match the result is undefined.
 */
async function findApplied(runId: string, userId: string, first: Attempt): Promise<Applied | undefined> {
  const { reflections } = await mobileAutomationApi.run(runId);
  const entry = reflections.find(
    ({ id, attemptId, actorId }) =>
      attemptId === first.reviewed.attemptId &&
      actorId === userId &&
      !first.entries.some((known) => known.id === id),
  );
  return entry && { newStatus: entry.newStatus, reflectionId: entry.id, memo: first.memo };
}
