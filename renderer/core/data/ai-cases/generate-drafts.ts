import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { refusalOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { invalidateAiCredits } from './ai-credits.ts';
import type { AiTestCaseDraftRequest } from './ai-draft-records.ts';
import { invalidateAiTestCaseProfiles } from './ai-profiles.ts';
import type { AiDraftProgress } from './draft-progress.ts';
import { readChoicesAnew } from './read-choices-anew.ts';
import { requestAiTestCaseDrafts } from './request-drafts.ts';
import { useAbortOnUnmount } from './use-abort-on-unmount.ts';

/** After this long without progress the user is told of the delay. */
const newsExpectedMs = 15_000;

type Run = { startedAt: number; now: number; reportedAt: number; progress: AiDraftProgress };

const beginning: AiDraftProgress = { phase: 'preparing', sent: 0, received: 0, elapsedMs: 0 };

/** Has drafts written. What is known of the last run stays until the next one starts. */
export function useGenerateAiTestCaseDrafts(projectId: string) {
  const client = useQueryClient();
  const withSignal = useAbortOnUnmount();
  const [run, setRun] = useState<Run>();
  const change = (news: Partial<Run>) => setRun((known) => known && { ...known, ...news });

  const mutation = useMutation({
    mutationFn: (request: AiTestCaseDraftRequest) =>
      withSignal(async (signal) => {
        const report = (progress: AiDraftProgress) => change({ progress, reportedAt: Date.now() });
        return requireData((await requestAiTestCaseDrafts(projectId, request, signal, report)).data);
      }),
    onMutate: () => {
      const now = Date.now();
      setRun({ startedAt: now, now, reportedAt: now, progress: beginning });
    },
    onError: async (error) => {
      const messageKey = refusalOf(error).messageKey;
      if (messageKey === 'api.error.ai.modelUnavailable')
        await invalidateAiTestCaseProfiles(client, projectId);
      readChoicesAnew(client, projectId, error);
      showApiErrorModal(error);
    },
    onSettled: () => {
      change({ now: Date.now() });
      void invalidateAiCredits(client, projectId);
    },
  });

  const { isPending } = mutation;
  useEffect(() => {
    if (!isPending) return;
    const timer = setInterval(() => setRun((known) => known && { ...known, now: Date.now() }), 1000);
    return () => clearInterval(timer);
  }, [isPending]);

  return {
    ...mutation,
    progress: run?.progress,
    elapsedMs: run ? Math.max(0, run.now - run.startedAt) : 0,
    updateDelayed: isPending && run !== undefined && run.now - run.reportedAt > newsExpectedMs,
  };
}
