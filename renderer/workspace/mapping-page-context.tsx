import { createContext, type ReactNode, useContext } from 'react';
import type { Design } from '../core/data/designs/design-records.ts';
import type { DesignTagFilter } from '../core/data/designs/design-tag-filter.ts';
import type { MappedTestCase } from '../core/data/designs/mapping.ts';
import type { TestCase, TestCaseSection } from '../core/data/test-cases/test-case-records.ts';
import type { MappingVersion } from '../core/data/version-tokens.ts';

/**
 * What the workspace page gives its two panels. The record and its handlers stay the same objects until a value that
 * they use changes, or the whole canvas would be drawn again with every key.
 */
export type MappingPageContext = {
  readOnly: boolean;
  projectId: string;
  navigate: (path: string) => void;

  workspaceFilter: DesignTagFilter;
  selectedTagNames: readonly string[];
  /** Another one after the user has chosen other tags and their designs are there. */
  designChoice: string;
  handleWorkspaceTagFilterChange: (names: string[]) => void;

  /** The designs that match the tag filter. */
  designs: readonly Design[];
  allDesigns: readonly Design[];
  isLoading: boolean;
  mappingVersion: MappingVersion | null;
  /** Null when the reading failed. */
  reloadMappingVersion: () => Promise<MappingVersion | null>;

  selectedDesignIds: readonly string[];
  handleSelectDesign: (design: Design) => void;
  hiddenSelectedDesignCount: number;
  handleClearHiddenDesignSelection: () => void;
  handleAddDesign: () => void;
  handleCaptureDesignsFromApp?: () => void;
  /** Without ids it deletes the selected ones. */
  handleDeleteSelectedDesigns: (designIds?: readonly string[]) => void;
  isDeletingSelectedDesigns: boolean;

  testCases: readonly MappedTestCase[];
  testCaseSections: readonly TestCaseSection[];
  isTestCaseLoading: boolean;
  testCaseSearchQuery: string;
  handleTestCaseSearchQueryChange: (text: string) => void;
  handleQuickAddTestcase: (sectionId: string | null, title: string) => Promise<{ id: string } | undefined>;
  handleAddTestcaseSection: (parentSectionId: string | null, onAdded: (sectionId: string) => void) => void;
  handleRenameTestcase: (testCase: TestCase, title: string) => void;
  handleOpenTestCaseDetailPanel: (testCaseId: string) => void;
  handleDeleteTestcase: (testCase: Pick<MappedTestCase, 'id' | 'title'>) => void;
  handleDeleteTestcaseSection: (section: TestCaseSection) => void;
  handleRenameTestcaseSection: (section: TestCaseSection, title: string) => void;
  handleChangeTestcaseSectionColor: (section: TestCaseSection, color: string) => void;
};

const Context = createContext<MappingPageContext | null>(null);

export function MappingPageProvider({ value, children }: { value: MappingPageContext; children: ReactNode }) {
  return <Context value={value}>{children}</Context>;
}

export function useMappingPageContext(): MappingPageContext {
  const value = useContext(Context);
  if (!value) throw new Error('useMappingPageContext must be used within MappingPageProvider');
  return value;
}
