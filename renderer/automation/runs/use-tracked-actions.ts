import { useCallback, useRef, useState } from 'react';
import { useAbortOnUnmount } from '../../core/data/ai-cases/use-abort-on-unmount.ts';
import { AutomationConsentCancelledError } from '../../core/data/computer/ask-automation-consent.ts';
import { explainDeviceFailure } from '../devices/explain-device-failure.ts';

/** Work that needs a device, so only one runs at a time. */
export type Order = 'queue' | 'retry' | 'worker';

type Work = (signal: AbortSignal) => Promise<unknown>;

/** Runs the actions of a panel's buttons, and keeps the last failure for the panel to show. */
export function useTrackedActions() {
  const withSignal = useAbortOnUnmount();
  const [failure, setFailure] = useState<unknown>(null);
  const [submitted, setSubmitted] = useState<Order>();
  const submission = useRef<Promise<boolean>>(null);

  /** Answers whether the work succeeded. */
  const run = useCallback(
    async (work: Work) => {
      setFailure(null);
      try {
        await withSignal(work);
        return true;
      } catch (error) {
        if (!(error instanceof AutomationConsentCancelledError)) setFailure(explainDeviceFailure(error));
        return false;
      }
    },
    [withSignal],
  );

  /** Runs one order at a time: a second press meanwhile does nothing. */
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
