import { useConfirm } from '../core/controls/dialogs/confirm.tsx';
import type { MappedTestCase, MappingSnapshot } from '../core/data/designs/mapping.ts';
import { useAddTestCase } from '../core/data/test-cases/add-test-case.ts';
import {
  useRenameTestCaseSection,
  useUpdateTestCaseSection,
} from '../core/data/test-cases/change-section.ts';
import { useRenameTestCase } from '../core/data/test-cases/change-test-case.ts';
import { sectionDeleteImpact } from '../core/data/test-cases/section-tree.ts';
import type { TestCaseSection } from '../core/data/test-cases/test-case-records.ts';
import {
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
} from '../core/data/test-cases/test-case-sections.ts';
import { useDeleteTestCase } from '../core/data/test-cases/test-cases.ts';
import type { MappingVersion } from '../core/data/version-tokens.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { useSectionDialog } from '../testcases/pages/use-section-dialog.tsx';
import { encodeSectionColor } from '../testcases/sections/section-colors.ts';
import { useLostTreeTitles } from '../testcases/tree/titles/use-lost-tree-titles.ts';

type Options = {
  projectId: string;
  snapshot: MappingSnapshot | undefined;
  /** Of the designs on screen; a deletion needs it. */
  version: MappingVersion | undefined;
  onDeleted: (testCaseId: string) => void;
  onSectionAdded: (sectionId: string) => void;
  readOnly: boolean;
};

/** What the workspace changes about test cases and sections. The mutations show their own failures. */
export function useLinkedTreeActions(options: Options) {
  const { projectId, snapshot, version: expectedVersion, onDeleted, onSectionAdded, readOnly } = options;
  const { t } = useTranslation();
  useLostTreeTitles(projectId, snapshot?.testCaseSections, snapshot?.testCases, !readOnly);
  const confirmDelete = useConfirm();
  const [openDialog, dialog] = useSectionDialog(onSectionAdded);
  const deleteCase = useDeleteTestCase(projectId);
  const createSection = useCreateTestCaseSection();
  const updateSection = useUpdateTestCaseSection(projectId);
  const deleteSection = useDeleteTestCaseSection(projectId);

  const handlers = {
    handleQuickAddTestcase: useAddTestCase(projectId),

    handleRenameTestcase: useRenameTestCase(projectId),

    handleDeleteTestcase({ id, title }: Pick<MappedTestCase, 'id' | 'title'>) {
      if (!expectedVersion) return;
      confirmDelete({
        title: t('testcases.delete.title'),
        message: t('testcases.delete.confirm', { title }),
        onConfirm: () =>
          deleteCase
            .mutateAsync({ id, expectedVersion, versionScope: 'mapping' })
            .then(() => onDeleted(id))
            .catch(() => {}),
      });
    },

    handleAddTestcaseSection(parentSectionId: string | null, onAdded: (sectionId: string) => void) {
      openDialog({
        title: t(parentSectionId ? 'testcases.section.addChildTitle' : 'testcases.section.addTitle'),
        name: `below ${parentSectionId ?? projectId}`,
        submitLabel: t('testcases.section.add'),
        onSubmit: async (title) => {
          const { id } = await createSection.mutateAsync({ projectId, title, parentSectionId });
          onAdded(id);
          return id;
        },
      });
    },

    handleRenameTestcaseSection: useRenameTestCaseSection(projectId),

    handleChangeTestcaseSectionColor(seen: TestCaseSection, color: string) {
      const description = encodeSectionColor(seen.description, color);
      updateSection.mutate({ seen, change: { description } });
    },

    handleDeleteTestcaseSection({ id, title }: TestCaseSection) {
      if (!snapshot || !expectedVersion) return;
      const impact = sectionDeleteImpact(snapshot.testCaseSections, snapshot.testCases, id);
      const { childSections, testCases } = impact;
      confirmDelete({
        title: t('testcases.section.delete'),
        message: t('testcases.section.deleteConfirm', { title }),
        consequence: t('testcases.section.deleteImpact', { childSections, testCases }),
        onConfirm: () => deleteSection.mutate({ id, expectedVersion, versionScope: 'mapping' }),
      });
    },
  };
  return { handlers, dialog, deletingId: deleteCase.isPending ? deleteCase.variables.id : undefined };
}
