/*
 * Lists the test plans of one milestone page by page and lets them be added, edited and deleted.
 * The page number drives the query, whose answer feeds the table, the page control and the empty
 * state. Adding and editing share one dialog, which holds a plan when editing and none when
 * creating. Refusals worked out from the project and the milestone's status reach the buttons, the
 * table and the form alike.
 */
import { Alert, Group, Stack, Title } from '@mantine/core';
import { IconPlus } from '@tabler/icons-react';
import { useRef, useState } from 'react';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { useReturnState } from '../../core/controls/focus/remembered-screens.tsx';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { announce } from '../../core/controls/news/announce.ts';
import { PageControl } from '../../core/controls/page-control.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { MilestoneStatus, TestPlan } from '../../core/data/milestones/milestone-records.ts';
import { useDeleteTestPlan, useTestPlans } from '../../core/data/milestones/test-plans.ts';
import { FormDialog } from '../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useFormDialog } from '../use-form-dialog.ts';
import { TestPlanForm } from './test-plan-form.tsx';
import { TestPlanTable } from './test-plan-table.tsx';
import { usePlanRefusals } from './use-plan-refusals.ts';

type Props = {
  /** Receives an in-app path. */
  navigate: (path: string) => void;
  projectId: string;
  milestoneId: string;
  /** Null while it isn't known. */
  milestoneStatus: MilestoneStatus | null;
};

export function MilestoneTestPlansSection({ navigate, projectId, milestoneId, milestoneStatus }: Props) {
  const { t } = useTranslation();
  // May point past the end after a deletion, and is then corrected during render: on page 3 with 2
  // pages left it becomes 2, and with 0 pages it becomes 1. The correction has to make its own
  // condition false, or rendering would repeat without end.
  const [page, setPage] = useReturnState('plan page', 1);
  const query = useTestPlans(milestoneId, projectId, page);
  // Before the first answer `plans` is empty as well, so an empty array alone doesn't mean that
  // there are no plans; the empty state therefore also asks for query.data.
  const { data: plans = [], pagination } = query.data ?? {};
  // Editing can become refused while the dialog is open. The form then stays, disabled, with the
  // reason above it.
  const { canEdit, editRefusal, deleteRefusal } = usePlanRefusals(projectId, milestoneStatus);
  // The item is the plan as it was when the dialog opened. The form prefers the record with the
  // same id from the current page, and falls back on this one when the page no longer holds it.
  const dialog = useFormDialog<TestPlan>(`plan dialog of ${milestoneId}`);
  // Set by the form through onBusyChange and read by the dialog around it, which can't see the
  // saving by itself.
  const [isSaving, setIsSaving] = useState(false);
  const confirmDelete = useConfirm();
  const empty = useRef<HTMLDivElement>(null);
  // Gets the ids in the order of the rows, and a fallback that focuses the empty state. That
  // element exists only while no plans are shown, hence the optional call, and its tabIndex of -1
  // lets a script focus it without making it a tab stop.
  const rowProps = useNextRow(
    plans.map(({ id }) => id),
    () => empty.current?.focus(),
  );
  // While a deletion is pending, `variables` is the id given to mutate, which tells the table the
  // row concerned; afterwards the id is still held, so isPending has to be checked first.
  const deletion = useDeleteTestPlan(projectId);

  // The last plan of this page was deleted.
  if (pagination && page > 1 && page > pagination.totalPages) setPage(Math.max(pagination.totalPages, 1));

  return (
    <Stack component="section" gap="sm" className="vostrel-milestone-test-plans">
      {milestoneStatus === 'DONE' && <Alert color="gray">{t('testPlans.milestoneCompleted')}</Alert>}
      <Group justify="space-between">
        <Title order={3} size="h4">
          {t('testPlans.title')}
        </Title>
        <RefusableButton
          leftSection={<IconPlus size={16} aria-hidden />}
          refusal={editRefusal}
          onClick={() => dialog.open()}
        >
          {t('testPlans.add')}
        </RefusableButton>
      </Group>
      <QueryStateView
        query={query}
        message={query.failureReason ? 'testPlans.loadError' : undefined}
        centered={false}
      />
      {plans.length > 0 && (
        <TestPlanTable
          navigate={navigate}
          projectId={projectId}
          milestoneId={milestoneId}
          testPlans={plans}
          rowProps={rowProps}
          editRefusal={editRefusal}
          deleteRefusal={deleteRefusal}
          deletingId={deletion.isPending ? deletion.variables : undefined}
          onEdit={dialog.open}
          onDelete={({ id, title }) =>
            confirmDelete({
              title: `${t('common.delete')} · ${title}`,
              message: t('testPlans.deleteConfirm'),
              // Runs only after the confirmation; asking for a deletion changes nothing yet.
              onConfirm: () =>
                deletion.mutate(id, {
                  // The title was taken from the row when the deletion was asked for, so it can
                  // still be named once the plan is gone from the list.
                  onSuccess: () => announce(t('common.news.deleted', { title })),
                }),
            })
          }
        />
      )}
      {query.data && plans.length === 0 && (
        <div ref={empty} tabIndex={-1}>
          <EmptyState title={t('testPlans.empty')} description={t('testPlans.emptyHelp')} />
        </div>
      )}
      <PageControl totalPages={pagination?.totalPages} page={page} onChange={setPage} />
      <FormDialog
        title={t(dialog.item ? 'testPlans.edit' : 'testPlans.create')}
        size="lg"
        opened={dialog.opened}
        isBusy={isSaving}
        onClose={dialog.close}
      >
        {!canEdit && (
          <Alert color="gray" mb="md">
            {editRefusal}
          </Alert>
        )}
        <TestPlanForm
          key={dialog.key}
          projectId={projectId}
          milestoneId={milestoneId}
          initialData={plans.find(({ id }) => id === dialog.item?.id) ?? dialog.item}
          disabled={!canEdit}
          onBusyChange={setIsSaving}
          onSaved={() => {
            // A new plan takes the table back to page 1, while an edited one leaves the user on
            // the page where it was opened.
            if (!dialog.item) setPage(1);
          }}
          onClose={dialog.close}
        />
      </FormDialog>
    </Stack>
  );
}
