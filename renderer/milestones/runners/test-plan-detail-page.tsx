/*
 * Shows a test plan with its runners, and lets the user add, edit, delete and, where handlers are
 * given, run them. Two queries feed the page, one for the plan and one for the current page of
 * runners, and nothing but a waiting or not-found view appears until both have data. One dialog
 * serves for creating and editing, told apart by whether it holds an item. Deleting goes through a
 * confirmation first.
 */
import { Group, Paper, Title } from '@mantine/core';
import { IconPlus } from '@tabler/icons-react';
import { useState } from 'react';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { announce } from '../../core/controls/news/announce.ts';
import { DetailHeader } from '../../core/controls/pages/detail-header.tsx';
import { DetailPage } from '../../core/controls/pages/detail-page.tsx';
import { usePlatformName } from '../../core/controls/platforms/platforms.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { useReadOnlyReason } from '../../core/controls/use-read-only-reason.ts';
import type { TestPlatform, TestRunner } from '../../core/data/milestones/milestone-records.ts';
import { useTestPlan } from '../../core/data/milestones/test-plans.ts';
import { useDeleteTestRunner, useTestRunners } from '../../core/data/milestones/test-runners.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { AwaitedRecords } from '../awaited-records.tsx';
import { milestonePath } from '../milestone-paths.ts';
import { useFormDialog } from '../use-form-dialog.ts';
import { RunnerForm } from './runner-form.tsx';
import { RunnerList } from './runner-list.tsx';
import './test-plan-detail.css';

type Props = {
  projectId: string;
  milestoneId: string;
  testPlanId: string;
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  /**
   * Refuses adding with a reason, disables the form and passes on to the rows, where it disables
   * their buttons.
   */
  readOnly?: boolean;
  /** Without it runners cannot be run from here. */
  onRunRunner?: (runner: TestRunner, platform: TestPlatform) => void;
  /** Without it there are no results to show from here. */
  onShowResults?: (runner: TestRunner) => void;
};

/**
 * Part of the query, so changing it also changes which runners fall on which page.
 */
const pageSize = 20;

/** A plan of a milestone with its runners. */
export function TestPlanDetailPage(props: Props) {
  const {
    projectId,
    milestoneId,
    testPlanId,
    navigate,
    readOnly = false,
    onRunRunner,
    onShowResults,
  } = props;
  const { t } = useTranslation();
  const nameOf = usePlatformName();
  const refusal = useReadOnlyReason(readOnly);
  // Counted from 1. Saving a runner goes back to page 1.
  const [page, setPage] = useReturnState('page', 1);
  const planQuery = useTestPlan(testPlanId, projectId);
  const runnersQuery = useTestRunners({ projectId, testPlanId, page, size: pageSize });
  const { data: plan } = planQuery;
  const { data: runners } = runnersQuery;
  // The button for adding calls open without an argument, as its click event would otherwise be
  // taken for the item to edit. The form prefers the runner as the current page of results has it,
  // and falls back to the dialog's item when the runner isn't on that page. The dialog's key
  // remounts the form when it changes.
  const dialog = useFormDialog<TestRunner>(`runner dialog of ${testPlanId}`);
  // Reported by the form and handed to the dialog around it, which must know that a save is under
  // way.
  const [isSaving, setIsSaving] = useState(false);
  const confirmDelete = useConfirm();
  const { mutate: deleteRunner } = useDeleteTestRunner(projectId);
  const toMilestone = () => navigate(milestonePath(projectId, milestoneId));

  // The last one of this page was deleted.
  const { totalPages = 0 } = runners?.pagination ?? {};
  // With 21 runners page 2 holds one; after its deletion there is 1 page, so 2 > 1 moves back to
  // page 1. The next drawing finds the condition false, which ends the loop. While nothing is
  // loaded totalPages is 0, and the remembered page must not be touched.
  if (totalPages > 0 && page > totalPages) setPage(totalPages);

  // The plan is looked up by its own id and the project, so a path can name a milestone that it
  // doesn't belong to. Until the plan is there, it doesn't count as misplaced.
  const isMisplaced = plan !== undefined && plan.milestoneId !== milestoneId;
  // Hooks have to stay above this early return, or their number would differ between drawings.
  // Below it both the plan and the runners are known to be there.
  if (!plan || !runners || isMisplaced)
    return (
      <AwaitedRecords
        queries={[planQuery, runnersQuery]}
        isMisplaced={isMisplaced}
        notFound="testPlans.notFound"
        onLeave={toMilestone}
      />
    );

  return (
    <DetailPage>
      <DetailHeader
        title={plan.title}
        description={t('testPlans.platformTitle', { platform: nameOf(plan.platform) })}
        onBack={toMilestone}
      />
      {plan.description && (
        <Paper
          withBorder
          p="md"
          radius="md"
          className="vostrel-test-plan-detail__description"
          lang={writtenLanguage(plan.description)}
        >
          {plan.description}
        </Paper>
      )}
      <Group justify="space-between">
        <Title order={3} size="h4">
          {t('testRunners.title')}
        </Title>
        <RefusableButton
          size="sm"
          leftSection={<IconPlus size={16} aria-hidden />}
          refusal={refusal}
          onClick={() => dialog.open()}
        >
          {t('testRunners.add')}
        </RefusableButton>
      </Group>
      <RunnerList
        page={page}
        onPageChange={setPage}
        found={runners}
        navigate={navigate}
        projectId={projectId}
        milestoneId={milestoneId}
        readOnly={readOnly}
        onRun={onRunRunner && ((runner) => onRunRunner(runner, plan.platform))}
        onShowResults={onShowResults}
        onEdit={dialog.open}
        onDelete={({ id, name }) =>
          confirmDelete({
            title: `${t('common.delete')} · ${name}`,
            message: t('testRunners.deleteConfirm'),
            // The news comes only once the deletion has succeeded. The name was taken from the row
            // beforehand, so it is still at hand when the runner is gone.
            onConfirm: () =>
              deleteRunner(id, { onSuccess: () => announce(t('common.news.deleted', { title: name })) }),
          })
        }
      />
      <FormDialog
        title={t(dialog.item ? 'testRunners.edit' : 'testRunners.create')}
        size="lg"
        opened={dialog.opened}
        isBusy={isSaving}
        onClose={dialog.close}
      >
        <RunnerForm
          key={dialog.key}
          projectId={projectId}
          testPlanId={testPlanId}
          initialData={runners.data.find(({ id }) => id === dialog.item?.id) ?? dialog.item}
          disabled={readOnly}
          onBusyChange={setIsSaving}
          onSaved={() => setPage(1)}
          onClose={dialog.close}
        />
      </FormDialog>
    </DetailPage>
  );
}
