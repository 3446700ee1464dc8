import { type RefObject, useEffect, useState } from 'react';
import { isFocusLost } from '../../core/controls/focus/is-focus-lost.ts';
import { useLostFocus } from '../../core/controls/focus/use-lost-focus.ts';
import type { TestCase } from '../../core/data/test-cases/test-case-records.ts';
import { lastTestCase } from '../last-test-case.ts';

const currentSection = '.vostrel-testcase-sidebar [role="treeitem"][aria-selected="true"]';

const signsOfUse = ['focusin', 'pointerdown'];

/**
 * The test case that the last form or page was about, whose row gets the focus when the list is back, unless the user
 * does something else first. If the list doesn't show it, the current section gets the focus.
 */
export function useAwaitedRecord(page: RefObject<HTMLElement | null>, testCases: readonly TestCase[] = []) {
  const [awaitedId, setAwaitedId] = useState<string | undefined>(lastTestCase.id || undefined);
  useEffect(() => {
    const forget = ({ type }: Event) => {
      // The heading, which is read out when the page opens.
      if (type === 'focusin' && isFocusLost()) return;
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
