import { useCallback, useRef, useState } from 'react';
import { useAbortOnUnmount } from '../../core/data/ai-cases/use-abort-on-unmount.ts';
import { AutomationConsentCancelledError } from '../../core/data/computer/ask-automation-consent.ts';

/** What reaches for a device, and so happens only once at a time. */
export type Order = 'queue' | 'retry' | 'worker';

type Work = (signal: AbortSignal) => Promise<unknown>;

/** Does what the buttons of a panel ask for, and keeps the last failure for the panel to show. */
export function useTrackedActions() {
  const withSignal = useAbortOnUnmount();
  const [failure, setFailure] = useState<unknown>(null);
  const [submitted, setSubmitted] = useState<Order>();
  const submission = useRef<Promise<boolean>>(null);

  /** Answers whether it was done. */
  const run = useCallback(
    async (work: Work) => {
      setFailure(null);
      try {
        await withSignal(work);
        return true;
      } catch (error) {
        if (!(error instanceof AutomationConsentCancelledError)) setFailure(error);
        return false;
      }
    },
    [withSignal],
  );

  /** For what may happen only once at a time: a second press meanwhile does nothing. */
  const submit = useCallback(
    async (order: Order, work: Work) => {
      if (submission.current) return;
      setSubmitted(order);
      submission.current = run(work);
      await submission.current;
      submission.current = null;
      setSubmitted(undefined);
    },
    [run],
  );
  return { failure, submitted, isSubmitting: submitted !== undefined, run, submit };
}
