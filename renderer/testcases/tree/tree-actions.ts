import type { TestCase, TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';
import type { ReorderNeighbours } from '../sections/reorder-neighbours.ts';

/**
 * The actions of the rows, each optional: what is missing has no control. No form waits for them: what can't be stored
 * is told by whoever stores it.
 */
export type RowActions = {
  /** Answers the new test case, if it could be stored. */
  onAddTestCase?: (sectionId: string | null, title: string) => Promise<{ id: string } | undefined>;
  /** The test case and the section are as the user saw them when the renaming began. */
  onRenameTestCase?: (testCase: TestCase, title: string) => void;
  onDeleteTestCase?: (testCase: TestCase) => void;

  onAddSection?: (parentSectionId: string | null) => void;
  onRenameSection?: (section: TestCaseSection, title: string) => void;
  onChangeSectionColor?: (section: TestCaseSection, color: string) => void;
  onDeleteSection?: (section: TestCaseSection) => void;

  onSelectTestCase?: (testCaseId: string) => void;
  onOpenTestCaseDetailPanel?: (testCaseId: string) => void;
  /** Takes the place of following a link; receives an in-app path. */
  onNavigate?: (path: string) => void;
};

/** Names a section only when the test case changes to it or is dropped on its header; null is no section. */
export type TestCaseReorder = ReorderNeighbours & { targetSectionId?: string | null };

/** What a drop does; a kind whose action is missing cannot be dragged. */
export type ReorderActions = {
  onReorderTestCases?: (reorder: TestCaseReorder) => void;
  onReorderSections?: (reorder: ReorderNeighbours) => void;
};
