import { useCallback, useState } from 'react';
import { useCopy } from '../../core/controls/use-copy.ts';
import { runPageUrl } from '../../core/data/mobile-runs/run-page-url.ts';

/** Copies the web address of a run, and remembers which one was copied last. */
export function useResultLink(projectId: string) {
  const { copy: copyText, failure } = useCopy();
  const [copiedRunId, setCopiedRunId] = useState<string>();
  const copy = useCallback(
    async (runId: string) => {
      if (await copyText(runPageUrl(projectId, runId))) setCopiedRunId(runId);
    },
    [projectId, copyText],
  );
  return { copiedRunId, failure, copy };
}
