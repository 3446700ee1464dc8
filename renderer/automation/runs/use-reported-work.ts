import { useCallback, useRef, useState } from 'react';
import { useAbortOnUnmount } from '../../core/data/ai-cases/use-abort-on-unmount.ts';
import { AutomationConsentCancelledError } from '../../core/native-ports/devices/automation-consent.ts';

type Work = (signal: AbortSignal) => Promise<unknown>;

/** Does what the buttons of a panel ask for, and keeps the last failure for the panel to show. */
export function useReportedWork() {
  const runUntilGone = useAbortOnUnmount();
  const [failure, setFailure] = useState<unknown>(null);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const submission = useRef<Promise<boolean>>(null);

  /** Answers whether it was done. */
  const run = useCallback(
    async (work: Work) => {
      setFailure(null);
      try {
        await runUntilGone(work);
        return true;
      } catch (error) {
        if (!(error instanceof AutomationConsentCancelledError)) setFailure(error);
        return false;
      }
    },
    [runUntilGone],
  );

  /** For what may happen only once at a time: a second press meanwhile does nothing. */
  const submit = useCallback(
    async (work: Work) => {
      if (submission.current) return;
      setIsSubmitting(true);
      submission.current = run(work);
      await submission.current;
      submission.current = null;
      setIsSubmitting(false);
    },
    [run],
  );
  return { failure, isSubmitting, run, submit };
}
