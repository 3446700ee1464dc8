import { useEffect, useState } from 'react';
import { writeToClipboard } from '../../../core/controls/write-to-clipboard.ts';

const shownMs = 1500;

/** Puts a text into the clipboard, and says for a moment that it is there. */
export function useCopy() {
  const [copyState, setCopyState] = useState<'copied' | 'failed'>();
  useEffect(() => {
    if (copyState !== 'copied') return;
    const timer = setTimeout(setCopyState, shownMs);
    return () => clearTimeout(timer);
  }, [copyState]);
  return {
    copyState,
    copy: (text: string) => {
      writeToClipboard(text).then(
        () => setCopyState('copied'),
        () => setCopyState('failed'),
      );
    },
    forgetCopy: () => setCopyState(undefined),
  };
}
