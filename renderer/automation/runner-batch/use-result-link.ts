import { useCallback, useState } from 'react';
import { buildPublicUrl } from '../../core/data/public-url.ts';
import { writeToClipboard } from '../../core/write-to-clipboard.ts';

/** Copies the addresses under which the web service shows runs, and knows the one copied last. */
export function useResultLink(projectId: string) {
  const [copiedRunId, setCopiedRunId] = useState<string>();
  const [failure, setFailure] = useState<unknown>();
  const copy = useCallback(
    async (runId: string) => {
      try {
        const [project, run] = [projectId, runId].map(encodeURIComponent);
        await writeToClipboard(await buildPublicUrl(`/projects/${project}/runs/${run}`));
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
