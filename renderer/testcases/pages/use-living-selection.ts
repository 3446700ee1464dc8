import { useIsMutating } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { testCaseKeys } from '../../core/data/test-cases/test-case-keys.ts';
import type { TestCaseHierarchySnapshot } from '../../core/data/test-cases/test-case-records.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';

/** What a page shows of the test cases, owned by the address. */
export type Selection = {
  projectId: string;
  /** "all", "none" for the test cases without a section, or a section's id. */
  sectionId: string;
  setSectionId: (sectionId: string) => void;
  /** The test case whose details are open beside the list. */
  testCaseId: string | null;
  setTestCaseId: (testCaseId: string | null) => void;
};

/** Lets go of a test case or section that was deleted, here or by somebody else. */
export function useLivingSelection(props: Selection): void {
  const { sectionId, testCaseId } = props;
  const { data, isFetching } = useTestCaseEditorSnapshot(props.projectId);
  // A deletion shows at once and may still be refused.
  const isSettled = useIsMutating({ mutationKey: testCaseKeys.writes }) === 0 && !isFetching;

  const letGo = useEffectEvent((hierarchy: TestCaseHierarchySnapshot) => {
    const isIn = (records: { id: string }[], wanted: string) => records.some(({ id }) => id === wanted);
    if (testCaseId && !isIn(hierarchy.testCases, testCaseId)) props.setTestCaseId(null);
    if (sectionId !== 'all' && sectionId !== 'none' && !isIn(hierarchy.sections, sectionId)) {
      props.setSectionId('all');
    }
  });
  useEffect(() => {
    if (data && isSettled) letGo(data);
  }, [data, isSettled]);
}
