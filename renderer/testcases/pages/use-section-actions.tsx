import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import {
  useRenameTestCaseSection,
  useUpdateTestCaseSection,
} from '../../core/data/test-cases/change-section.ts';
import { sectionDeleteImpact } from '../../core/data/test-cases/section-tree.ts';
import type {
  TestCaseHierarchySnapshot,
  TestCaseSection,
} from '../../core/data/test-cases/test-case-records.ts';
import {
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
  useReorderTestCaseSections,
} from '../../core/data/test-cases/test-case-sections.ts';
import { inOneForm } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { ReorderNeighbours } from '../sections/reorder-neighbours.ts';
import { encodeSectionColor } from '../sections/section-colors.ts';
import { useSectionDialog } from './use-section-dialog.tsx';

/** What the page changes about sections. The mutations show their own failures. */
export function useSectionActions(
  projectId: string,
  snapshot: TestCaseHierarchySnapshot | undefined,
  onAdded: (sectionId: string) => void,
) {
  const { t } = useTranslation();
  const confirmDelete = useConfirm();
  const [openDialog, dialog] = useSectionDialog(onAdded);
  const create = useCreateTestCaseSection();
  const update = useUpdateTestCaseSection(projectId);
  const remove = useDeleteTestCaseSection(projectId);
  const move = useReorderTestCaseSections(projectId);

  const rename = useRenameTestCaseSection(projectId);

  return {
    /** To be shown by the page. */
    dialog,

    rename,

    changeColor: (section: TestCaseSection, color: string) =>
      update.mutate({
        seen: section,
        change: { description: encodeSectionColor(section.description, color) },
      }),

    moveInto(id: string, parentSectionId: string | null) {
      const section = snapshot?.sections.find((candidate) => candidate.id === id);
      if (section) update.mutate({ seen: section, change: { parentSectionId } });
    },

    reorder(reorder: ReorderNeighbours) {
      if (snapshot) move.mutate({ projectId, ...reorder, expectedVersion: snapshot.snapshotVersion });
    },

    openAddForm(parentSectionId: string | null) {
      openDialog({
        title: t(parentSectionId ? 'testcases.section.addChildTitle' : 'testcases.section.addTitle'),
        name: `below ${parentSectionId ?? projectId}`,
        submitLabel: t('common.add'),
        onSubmit: async (title) => (await create.mutateAsync({ projectId, title, parentSectionId })).id,
      });
    },

    openEditForm(section: TestCaseSection) {
      openDialog({
        title: t('testcases.section.edit'),
        name: section.id,
        initialTitle: section.title,
        description: t('testcases.section.editDescription'),
        submitLabel: t('common.save'),
        onSubmit(title) {
          if (title !== inOneForm(section.title.trim())) rename(section, title);
          return undefined;
        },
      });
    },

    askToDelete({ id, title }: TestCaseSection) {
      if (!snapshot) return;
      const impact = sectionDeleteImpact(snapshot.sections, snapshot.testCases, id);
      const { childSections, testCases } = impact;
      confirmDelete({
        title: t('testcases.section.delete'),
        message: t('testcases.section.deleteConfirm', { title }),
        consequence: t('testcases.section.deleteImpact', { childSections, testCases }),
        onConfirm: () => remove.mutate({ id, expectedVersion: snapshot.snapshotVersion }),
      });
    },
  };
}
