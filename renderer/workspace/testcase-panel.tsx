import { Button, Text } from '@mantine/core';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from '../core/language/use-translation.ts';
import { TestCaseTreeView } from '../testcases/tree/test-case-tree-view.tsx';
import { sectionsOfTestCases, testCasesOfDesigns } from './linked-test-cases.ts';
import { useMappingPageContext } from './mapping-page-context.tsx';
import { TestCaseConnectionSelect } from './test-case-connection-select.tsx';

const none: readonly string[] = [];

/** The test cases of the selected designs, or all of them; a search always covers the whole project. */
export const TestcasePanel = memo(function TestcasePanel() {
  const page = useMappingPageContext();
  const { readOnly, testCases, testCaseSections, selectedDesignIds, allDesigns, mappingVersion } = page;
  const { t } = useTranslation();
  const [isLinking, setIsLinking] = useState(false);
  // Test cases and sections that are added while designs are selected have no link to them yet. They are shown all the
  // same, or they would seem not to have been added.
  const [added, setAdded] = useState({ beside: selectedDesignIds, ids: none });
  const addedIds = added.beside === selectedDesignIds ? added.ids : none;
  const keepShown = (id: string) =>
    setAdded(({ beside, ids }) => ({
      beside: selectedDesignIds,
      ids: [...(beside === selectedDesignIds ? ids : none), id],
    }));
  const add: typeof page.handleQuickAddTestcase = async (...values) => {
    const testCase = await page.handleQuickAddTestcase(...values);
    if (testCase) keepShown(testCase.id);
    return testCase;
  };

  const hasSelection = selectedDesignIds.length > 0;
  const isSearching = page.testCaseSearchQuery.trim() !== '';
  const isFiltered = hasSelection && !isSearching;
  const shown = useMemo(() => {
    if (!isFiltered) return { testCases, sections: testCaseSections };
    const linked = testCasesOfDesigns(testCases, selectedDesignIds, addedIds);
    return { testCases: linked, sections: sectionsOfTestCases(testCaseSections, linked, addedIds) };
  }, [isFiltered, testCases, testCaseSections, selectedDesignIds, addedIds]);
  const selectedDesigns = useMemo(
    () => allDesigns.filter(({ id }) => selectedDesignIds.includes(id)),
    [allDesigns, selectedDesignIds],
  );
  const stats = useMemo(
    () => ({
      total: shown.testCases.length,
      sections: shown.sections.length,
      ungrouped: shown.testCases.filter(({ testCaseSectionId }) => !testCaseSectionId).length,
    }),
    [shown],
  );

  return (
    <div className="vostrel-workspace__testcases" data-design-selection-preserve>
      {!readOnly && selectedDesigns.length > 0 && mappingVersion && (
        <Button
          className="vostrel-workspace__link"
          variant="default"
          size="compact-xs"
          onClick={() => setIsLinking(true)}
        >
          {t('workspace.testcases.connectExisting')}
        </Button>
      )}
      {isSearching && hasSelection && (
        <Text className="vostrel-workspace__hint" size="sm" c="dimmed" role="status">
          {t('workspace.testcases.globalSearchHint')}
        </Text>
      )}
      <TestCaseTreeView
        keptAs={`workspace ${page.projectId}`}
        projectId={page.projectId}
        testCases={shown.testCases}
        sections={shown.sections}
        allSections={shown.sections}
        currentSectionId="all"
        loading={page.isTestCaseLoading}
        designFiltered={isFiltered}
        searchText={page.testCaseSearchQuery}
        onSearchChange={page.handleTestCaseSearchQueryChange}
        onOpenTestCaseDetailPanel={page.handleOpenTestCaseDetailPanel}
        onNavigate={page.navigate}
        stats={stats}
        {...(!readOnly && {
          onAddTestCase: add,
          onAddSection: (parentId: string | null = null) =>
            page.handleAddTestcaseSection(parentId, keepShown),
          onRenameTestCase: page.handleRenameTestcase,
          onDeleteTestCase: page.handleDeleteTestcase,
          onRenameSection: page.handleRenameTestcaseSection,
          onChangeSectionColor: page.handleChangeTestcaseSectionColor,
          onDeleteSection: page.handleDeleteTestcaseSection,
        })}
      />
      {mappingVersion && (
        <TestCaseConnectionSelect
          opened={isLinking}
          projectId={page.projectId}
          designs={selectedDesigns}
          testCases={testCases}
          mappingVersion={mappingVersion}
          readOnly={readOnly}
          onReloadVersion={page.reloadMappingVersion}
          onClose={() => setIsLinking(false)}
        />
      )}
    </div>
  );
});
TestcasePanel.displayName = 'TestcasePanel';
