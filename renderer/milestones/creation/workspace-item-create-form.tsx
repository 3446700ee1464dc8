/*
 * Collects the values for a new plan or runner, stores them and then leads to the page of what was
 * made. Submitted values pass the schema of the mode, then go through the item form to the
 * creation hook, and the made item is kept in a ref for the path. The chosen milestone decides
 * which plans are listed, so each change of milestone also resets the plan and its page. Once the
 * item is made, the choices are locked and only the two texts stay open.
 */
import { Button, Group, Stack, Textarea, TextInput } from '@mantine/core';
import { useRef, useState } from 'react';
import { Controller } from 'react-hook-form';
import { PlatformSelect } from '../../core/controls/platforms/platform-select.tsx';
import { RefusableButton } from '../../core/controls/refusable-button.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { isFinished, milestonePageQuery } from '../../core/data/milestones/milestones.ts';
import { testPlanPageQuery } from '../../core/data/milestones/test-plans.ts';
import { useDesktopQuery } from '../../core/data/reading/use-desktop-query.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { workspaceFieldClasses } from '../../core/forms/workspace-field-classes.ts';
import { typedTitle } from '../../core/language/one-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { milestonesPath } from '../milestone-paths.ts';
import { runnerPath, testPlanPath } from '../runner-paths.ts';
import { useItemForm } from '../use-item-form.ts';
import { useMilestoneRefusal } from '../use-milestone-refusal.ts';
import { type CreationMode, type ItemValues, itemSchemas, noItem } from './item-values.ts';
import { PagedSelect } from './paged-select.tsx';
import { TestCasesSelect } from './test-cases-select.tsx';
import { type MadeItem, useItemCreation } from './use-item-creation.ts';

type Props = {
  mode: CreationMode;
  projectId: string;
  disabled: boolean;
  close: () => void;
  /** Closes the form and goes to an in-app path: to what was made, or to what has to be made first. */
  onLeave: (path: string) => void;
  onSavingChange: (isSaving: boolean) => void;
};

/** Makes a plan in an open milestone, or a runner in a plan of one. */
export function WorkspaceItemCreateForm(props: Props) {
  const { mode, projectId, disabled, close, onLeave, onSavingChange } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const milestoneRefusal = useMilestoneRefusal(projectId);
  // Written by the creation hook when a create fails, and shown above the buttons until the next
  // submit clears it.
  const [failure, setFailure] = useState<unknown>();
  const creation = useItemCreation(mode, projectId, setFailure);
  // A ref, as submit needs the made item right after the save, when state set during it would not
  // yet be visible in the running function.
  const made = useRef<MadeItem>(null);
  // The pages are kept apart from the form values, so they are neither checked nor stored.
  const [milestonePage, setMilestonePage] = useState(1);
  const [planPage, setPlanPage] = useState(1);
  const item = useItemForm({
    name: `new ${mode} of ${projectId}`,
    resolver: schemaResolver(itemSchemas[mode]),
    ...creation,
    // Replaces the create that was spread in above, to note the made item on the way; the spread
    // update stays as it is.
    create: async (values) => {
      made.current = await creation.create(values);
      return made.current;
    },
    item: undefined,
    valuesOf,
  });
  const { form, messageOf } = item;
  const { errors, isSubmitting } = form.formState;
  useReportedFlag(isSubmitting, onSavingChange);
  /** The texts can be written on while they are stored. */
  const isLocked = disabled || isSubmitting || item.isMade;
  // Watched, so that a new choice draws the form again and the plan query below gets the new id.
  const milestoneId = form.watch('milestoneId');
  const milestones = useDesktopQuery(
    milestonePageQuery(projectId, milestonePage, 20, { group: 'open' }),
    !disabled,
  );
  // Only a runner needs a plan, so the list stays off in plan mode.
  const plans = useDesktopQuery(
    testPlanPageQuery(milestoneId, projectId, planPage),
    mode === 'runner' && !disabled,
  );
  // Left out is caseIds: as an array it can have errors per entry, so its field shows one general
  // text instead.
  const errorOf = (field: Exclude<keyof ItemValues, 'caseIds'>) => messageOf(errors[field]);

  // Serves both a pick from the list and the clearing on a page change, which passes an empty id.
  const chooseMilestone = (id: string) => {
    // Checks again only when a real id replaces a refused one, which lets the message go at once.
    // Clearing with '' skips the check, so turning a page brings up no new error.
    form.setValue('milestoneId', id, {
      shouldDirty: true,
      shouldValidate: Boolean(id && errors.milestoneId),
    });
    // A plan is picked from the list of one milestone. If the old id stayed, a runner could be
    // stored under a plan of the milestone chosen before.
    form.setValue('planId', '');
    // The new milestone may have fewer pages: staying on page 3 could show nothing where there is
    // only one page.
    setPlanPage(1);
  };
  const submit = async (values: ItemValues) => {
    // Nothing is stored while the form is disabled, even if a submit still gets here.
    if (disabled) return;
    // Takes away the failure of the last try, so that what shows afterwards belongs to this one.
    setFailure(undefined);
    // Leaves only after a save that succeeded. After a failure the form stays open with what was
    // entered.
    if ((await item.save(values)) && made.current) onLeave(pathOf(made.current));
  };

  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <TextInput
          {...form.register('title', typedTitle)}
          classNames={workspaceFieldClasses('name')}
          label={t('desktopWorkspace.name')}
          required
          data-autofocus
          error={errorOf('title')}
          disabled={disabled}
        />
        <Textarea
          {...form.register('description')}
          classNames={workspaceFieldClasses('description')}
          label={t('common.description')}
          autosize
          minRows={3}
          maxRows={12}
          error={errorOf('description')}
          disabled={disabled}
        />
        <PagedSelect
          name="milestone"
          label={t('desktopWorkspace.milestone')}
          query={milestones}
          isOffered={({ status }) => !isFinished(status)}
          page={milestonePage}
          onPageChange={(page) => {
            setMilestonePage(page);
            // The chosen milestone is not among the options of another page, so it is cleared.
            // Going through chooseMilestone clears the plan too.
            chooseMilestone('');
          }}
          value={milestoneId}
          onChange={chooseMilestone}
          error={errorOf('milestoneId')}
          disabled={isLocked}
          whenEmpty={
            <EmptyState title={t('milestones.noOpen')}>
              <RefusableButton
                size="xs"
                refusal={milestoneRefusal}
                onClick={() => leaveForm(() => onLeave(`${milestonesPath(projectId)}/create`))}
              >
                {t('milestones.add')}
              </RefusableButton>
            </EmptyState>
          }
        />
        {mode === 'plan' ? (
          <>
            <Controller
              control={form.control}
              name="caseIds"
              render={({ field: { value, onChange } }) => (
                <TestCasesSelect
                  projectId={projectId}
                  value={value}
                  onChange={onChange}
                  error={errors.caseIds && t('desktopWorkspace.validation')}
                  disabled={isLocked}
                />
              )}
            />
            <Controller
              control={form.control}
              name="platform"
              render={({ field: { value, onChange } }) => (
                <PlatformSelect
                  label={t('desktopWorkspace.platform')}
                  value={value}
                  onChange={onChange}
                  disabled={isLocked}
                />
              )}
            />
          </>
        ) : (
          <Controller
            control={form.control}
            name="planId"
            render={({ field: { value, onChange } }) => (
              <PagedSelect
                name="plan"
                label={t('desktopWorkspace.plan')}
                query={plans}
                page={planPage}
                onPageChange={(page) => {
                  setPlanPage(page);
                  // As with milestones, a plan from the page just left can't stay chosen; a runner
                  // then needs a new pick before it passes the schema.
                  onChange('');
                }}
                value={value}
                onChange={onChange}
                error={errorOf('planId')}
                disabled={isLocked || !milestoneId}
              />
            )}
          />
        )}
        <WorkspaceStateView error={failure} centered={false} />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(close)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSubmitting} disabled={disabled}>
            {t('common.save')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}

/** The page of a new plan or runner, where the work on it goes on. */
function pathOf({ milestoneId, record }: MadeItem): string {
  // Plans have a platform and runners don't, so the record tells its own kind and no mode is
  // needed.
  const toPage = 'platform' in record ? testPlanPath : runnerPath;
  // The milestone comes from the entered values, since a runner is sent with its plan's id and
  // without a milestone.
  return toPage(record.projectId, milestoneId, record.id);
}

function valuesOf(made: MadeItem | undefined): ItemValues {
  // Before anything is made, the form starts from the shared empty values.
  if (!made) return noItem;
  // Takes the record out, so that the form holds just the fields the schema knows.
  const { record: _record, ...values } = made;
  return values;
}
