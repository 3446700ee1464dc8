import { modals } from '@mantine/modals';
import { sectionDeleteImpact } from '../../core/data/section-tree.ts';
import type { TestCaseHierarchySnapshot, TestCaseSection } from '../../core/data/test-case-records.ts';
import {
  type SectionUpdatePayload,
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
  useReorderTestCaseSections,
  useUpdateTestCaseSection,
} from '../../core/data/test-case-sections.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { ReorderNeighbours } from '../sections/reorder-neighbours.ts';
import { encodeSectionColor } from '../sections/section-colors.ts';
import { SectionTitleModal } from './section-title-modal.tsx';
import { useConfirmDelete } from './use-confirm-delete.tsx';

/** What the page changes about sections. The mutations show their own failures. */
export function useSectionActions(projectId: string, snapshot: TestCaseHierarchySnapshot | undefined) {
  const { t } = useTranslation();
  const confirmDelete = useConfirmDelete();
  const create = useCreateTestCaseSection();
  const update = useUpdateTestCaseSection(projectId);
  const remove = useDeleteTestCaseSection(projectId);
  const move = useReorderTestCaseSections(projectId);

  const change = (
    { id, updatedAt }: TestCaseSection,
    payload: Omit<SectionUpdatePayload, 'expectedUpdatedAt'>,
  ) => update.mutateAsync({ id, payload: { ...payload, expectedUpdatedAt: updatedAt } });
  /** A refused change without a form has nothing left to do: its failure is on screen. */
  const changeAtOnce = (...args: Parameters<typeof change>) => void change(...args).catch(() => {});
  const rename = async (section: TestCaseSection, title: string) => {
    if (title !== section.title.trim()) await change(section, { title });
  };

  return {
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
      openTitleModal(t(parentSectionId ? 'testcases.section.addChildTitle' : 'testcases.section.addTitle'), {
        submitLabel: t('common.add'),
        onSubmit: (title) => create.mutateAsync({ projectId, title, parentSectionId }),
      });
    },

    openEditForm(section: TestCaseSection) {
      openTitleModal(t('testcases.section.edit'), {
        initialTitle: section.title,
        description: t('testcases.section.editDescription'),
        submitLabel: t('common.save'),
        onSubmit: (title) => rename(section, title),
      });
    },

    askToDelete({ id, title }: TestCaseSection) {
      if (!snapshot) return;
      const impact = sectionDeleteImpact(snapshot.sections, snapshot.testCases, id);
      const { childSections, testCases } = impact;
      confirmDelete({
        title: t('testcases.section.delete'),
        text: t('testcases.section.deleteConfirm', { title }),
        consequence: t('testcases.section.deleteImpact', { childSections, testCases }),
        onConfirm: () => remove.mutate({ id, expectedVersion: snapshot.snapshotVersion }),
      });
    },
  };

  function openTitleModal(
    title: string,
    form: Omit<Parameters<typeof SectionTitleModal>[0], 'onCancel'>,
  ): void {
    const onSubmit = async (typed: string) => {
      await form.onSubmit(typed);
      modals.closeAll();
    };
    modals.open({
      title,
      closeButtonProps: { 'aria-label': t('common.close') },
      children: <SectionTitleModal {...form} onSubmit={onSubmit} onCancel={modals.closeAll} />,
    });
  }
}
