import { useEffect, useState } from 'react';
import type { PreviewFrame } from '../../../../shared/contracts/discovery/discovery-preview.ts';

/** The latest decoded picture; it stays until the next one is decoded. */
export function useDecodedFrame(candidate: PreviewFrame | undefined) {
  const [outcome, setOutcome] = useState<{ frame?: PreviewFrame; hasFailed: boolean }>({ hasFailed: false });
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt decodes the same picture again.
  useEffect(() => {
    if (!candidate) return;
    let isAwaited = true;
    const settle = (next: typeof outcome) => isAwaited && setOutcome(next);
    const image = new Image();
    image.src = candidate.dataUrl;
    image.decode().then(
      () => settle({ frame: candidate, hasFailed: false }),
      () => settle({ hasFailed: true }),
    );
    return () => {
      isAwaited = false;
    };
  }, [candidate, attempt]);

  return {
    frame: candidate && outcome.frame,
    hasFailed: candidate !== undefined && outcome.hasFailed,
    retry: () => setAttempt(attempt + 1),
  };
}
