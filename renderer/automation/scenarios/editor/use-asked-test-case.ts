import { useEffect, useEffectEvent } from 'react';

export type AskedTestCase = {
  projectId: string;
  testCaseId: string;
  /** The saved version that is to be looked at. */
  versionId?: string;
};

export type AskedTestCaseProps = {
  /** The test case that another screen has led here for. */
  asked?: AskedTestCase;
  /** Called once its scenario is open, or the user was asked about the draft that it would replace. */
  onAnswered: () => void;
};

/** Opens the scenario that was asked for, as soon as the editor can change its draft. */
export function useAskedTestCase(
  { asked, onAnswered }: AskedTestCaseProps,
  canOpen: boolean,
  open: (testCase: AskedTestCase) => void,
): void {
  const answer = useEffectEvent((testCase: AskedTestCase) => {
    onAnswered();
    open(testCase);
  });
  useEffect(() => {
    if (asked && canOpen) answer(asked);
  }, [asked, canOpen]);
}
