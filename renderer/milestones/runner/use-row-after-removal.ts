import { type RefObject, useEffect, useState } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { successorOf } from '../../core/controls/focus/successor-of.ts';
import { useLostFocus } from '../../core/controls/focus/use-lost-focus.ts';
import type { ListedRecord } from './found-records.ts';

/**
 * The record that takes the place of removed ones gets the focus, as the button that removed them has nothing left to
 * do. Without any left it goes to the search above the list.
 */
export function useRowAfterRemoval(page: RefObject<HTMLElement | null>) {
  const [next, setNext] = useState<{ id?: string }>();
  useLostFocus(next !== undefined, () => {
    const row = next?.id && page.current?.querySelector(`[data-record="${next.id}"]`);
    (row || page.current)?.querySelector('input')?.focus();
    setNext(undefined);
  });
  // Once somebody is anywhere, a later click beside the list must not call them back.
  useEffect(() => {
    if (!next) return;
    const letGo = () => {
      if (!isFocusLost()) setNext(undefined);
    };
    letGo();
    document.addEventListener('focusin', letGo);
    return () => document.removeEventListener('focusin', letGo);
  }, [next]);
  return {
    awaitedId: next?.id,
    follow: (records: readonly ListedRecord[], removed: readonly ListedRecord[]) => {
      const gone = new Set(removed.map(({ id }) => id));
      const before = records.map(({ id }) => id);
      const now = before.filter((id) => !gone.has(id));
      setNext({ id: successorOf(removed[0]?.id ?? '', before, now) });
    },
  };
}
