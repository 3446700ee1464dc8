import { useCallback, useEffect, useState } from 'react';
import { writeToClipboard } from './write-to-clipboard.ts';

type Outcome = { isCopied: boolean; failure?: unknown };

const none: Outcome = { isCopied: false };

/** Copies texts to the clipboard. It tells that the last one is there, for `shownMs` or else for good. */
export function useCopy(shownMs?: number) {
  const [outcome, setOutcome] = useState(none);
  const forget = useCallback(() => setOutcome(none), []);
  useEffect(() => {
    if (!outcome.isCopied || shownMs === undefined) return;
    const timer = setTimeout(forget, shownMs);
    return () => clearTimeout(timer);
  }, [outcome, shownMs, forget]);

  /** Answers whether the text is there. */
  const copy = useCallback(async (text: string | Promise<string>): Promise<boolean> => {
    try {
      await writeToClipboard(await text);
      setOutcome({ isCopied: true });
      return true;
    } catch (failure) {
      setOutcome({ isCopied: false, failure });
      return false;
    }
  }, []);

  return { ...outcome, copy, forget };
}
