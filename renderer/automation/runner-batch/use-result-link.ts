import { useCallback, useState } from 'react';
import { writeToClipboard } from '../../core/controls/write-to-clipboard.ts';
import { runPageUrl } from '../../core/data/mobile-runs/run-page-url.ts';

/** Copies the addresses under which the web service shows runs, and knows the one copied last. */
export function useResultLink(projectId: string) {
  const [copiedRunId, setCopiedRunId] = useState<string>();
  const [failure, setFailure] = useState<unknown>();
  const copy = useCallback(
    async (runId: string) => {
      try {
        await writeToClipboard(await runPageUrl(projectId, runId));
        setCopiedRunId(runId);
        setFailure(undefined);
      } catch (error) {
        setFailure(error);
      }
    },
    [projectId],
  );
  return { copiedRunId, failure, copy };
}
