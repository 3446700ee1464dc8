import { type RefObject, useEffect, useState } from 'react';
import type { TestCase } from '../../core/data/test-case-records.ts';
import { editedTestCase } from '../editor/edited-test-case.ts';
import { useLostFocus } from '../tree/use-lost-focus.ts';

const currentSection = '.vostrel-testcase-sidebar [role="treeitem"][aria-selected="true"]';

const signsOfUse = ['focusin', 'pointerdown'];

/**
 * Gives the focus that a closed form has left nowhere to the row of its test case, or to its section when the row
 * is out of sight. A new test case comes with the next reading of the list; who does something else until then is
 * left alone.
 */
export function useEditedRow(page: RefObject<HTMLElement | null>, testCases: readonly TestCase[] = []): void {
  const [awaitedId, setAwaitedId] = useState(editedTestCase.id);
  useEffect(() => {
    const forget = () => {
      editedTestCase.id = '';
      setAwaitedId('');
    };
    for (const sign of signsOfUse) document.addEventListener(sign, forget);
    return () => {
      for (const sign of signsOfUse) document.removeEventListener(sign, forget);
    };
  }, []);

  const isListed = awaitedId !== '' && testCases.some(({ id }) => id === awaitedId);
  useLostFocus(isListed, () => {
    const row = `[data-testcase-id="${CSS.escape(awaitedId)}"]`;
    const find = (selector: string) => page.current?.querySelector<HTMLElement>(selector);
    (find(row) ?? find(currentSection))?.focus({ preventScroll: true });
  });
}
