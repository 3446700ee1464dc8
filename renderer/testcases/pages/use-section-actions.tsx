import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { sectionDeleteImpact } from '../../core/data/test-cases/section-tree.ts';
import type {
  TestCaseHierarchySnapshot,
  TestCaseSection,
} from '../../core/data/test-cases/test-case-records.ts';
import {
  type SectionUpdatePayload,
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
  useReorderTestCaseSections,
  useUpdateTestCaseSection,
} from '../../core/data/test-cases/test-case-sections.ts';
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

  const change = (
    { id, updatedAt }: TestCaseSection,
    payload: Omit<SectionUpdatePayload, 'expectedUpdatedAt'>,
  ) => update.mutateAsync({ id, payload: { ...payload, expectedUpdatedAt: updatedAt } });
  /** For changes without a form: a refusal is on screen already, and there is no typed text to keep. */
  const changeAtOnce = (...args: Parameters<typeof change>) => void change(...args).catch(() => {});
  const rename = async (section: TestCaseSection, title: string) => {
    if (title !== section.title.trim()) await change(section, { title });
  };

  return {
    /** To be shown by the page. */
    dialog,

    rename,

    changeColor: (section: TestCaseSection, color: string) =>
      changeAtOnce(section, { description: encodeSectionColor(section.description, color) }),

    moveInto(id: string, parentSectionId: string | null) {
      const section = snapshot?.sections.find((candidate) => candidate.id === id);
      if (section) changeAtOnce(section, { parentSectionId });
    },

    reorder(reorder: ReorderNeighbours) {
      if (snapshot) move.mutate({ projectId, ...reorder, expectedVersion: snapshot.snapshotVersion });
    },

    openAddForm(parentSectionId: string | null) {
      openDialog({
        title: t(parentSectionId ? 'testcases.section.addChildTitle' : 'testcases.section.addTitle'),
        submitLabel: t('common.add'),
        onSubmit: async (title) => (await create.mutateAsync({ projectId, title, parentSectionId })).id,
      });
    },

    openEditForm(section: TestCaseSection) {
      openDialog({
        title: t('testcases.section.edit'),
        initialTitle: section.title,
        description: t('testcases.section.editDescription'),
        submitLabel: t('common.save'),
        onSubmit: async (title) => void (await rename(section, title)),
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
