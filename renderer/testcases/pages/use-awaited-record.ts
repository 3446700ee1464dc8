import { type RefObject, useEffect, useState } from 'react';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { lastTestCase } from '../last-test-case.ts';
import { useLostFocus } from '../tree/focus/use-lost-focus.ts';

const currentSection = '.vostrel-testcase-sidebar [role="treeitem"][aria-selected="true"]';

const signsOfUse = ['focusin', 'pointerdown'];

/**
 * The record that a form has written or a page has shown, for the list to go on there. A new one comes with the next
 * reading, and who does something else until then is left alone. When the list shows another part of the tree, the
 * focus that is left nowhere goes to the current section.
 */
export function useAwaitedRecord(page: RefObject<HTMLElement | null>, testCases: readonly TestCase[] = []) {
  const [awaitedId, setAwaitedId] = useState<string | undefined>(lastTestCase.id || undefined);
  useEffect(() => {
    const forget = () => {
      lastTestCase.id = '';
      setAwaitedId(undefined);
    };
    for (const sign of signsOfUse) document.addEventListener(sign, forget);
    return () => {
      for (const sign of signsOfUse) document.removeEventListener(sign, forget);
    };
  }, []);

  const isListed = testCases.some(({ id }) => id === awaitedId);
  useLostFocus(isListed, () =>
    page.current?.querySelector<HTMLElement>(currentSection)?.focus({ preventScroll: true }),
  );
  return [awaitedId, setAwaitedId] as const;
}
