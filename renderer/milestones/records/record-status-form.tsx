/*
 * Changes the overall status of a record, adds a comment to it, or does both in one save.
 * useOpenedRecord supplies the record's state, from which the stored values are made; useKeptForm
 * compares the form with them, and submit sends the difference through useSaveTestRecord. When the
 * service wants a reason for overriding the status, the refusal comes back as an error on the
 * comment field, which brings up an alert and the focus. After a successful save a notice is shown
 * and the form is closed.
 */
import { Alert, Button, ColorSwatch, Group, Select, Stack, Text, Textarea } from '@mantine/core';
import { useEffect } from 'react';
import { Controller } from 'react-hook-form';
import type { MilestoneTestcaseRecord, RecordStatus } from '../../core/data/milestones/milestone-records.ts';
import { untested } from '../../core/data/test-records/change-test-record.ts';
import type { RecordPlace } from '../../core/data/test-records/record-place.ts';
import {
  RECORD_COMMENT_LIMIT,
  RecordStatusFormSchema,
  type RecordStatusFormValues,
  recordStatusColor,
  recordStatusLabelKey,
} from '../../core/data/test-records/record-status.ts';
import { useSaveTestRecord } from '../../core/data/test-records/test-records.ts';
import { FieldConflicts } from '../../core/forms/field-conflicts.tsx';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';
import { showSavedNotice } from '../show-saved-notice.ts';
import { useOpenedRecord } from './use-opened-record.ts';

export type RecordStatusFormProps = {
  place: RecordPlace;
  /** None before anybody has recorded anything. */
  record: MilestoneTestcaseRecord | undefined;
  testCaseTitle: string;
  /** The user may not save anything; what is half written stays. */
  readOnly: boolean;
  onClose: () => void;
  /**
   * Told whether a save is under way; RecordStatusModal passes this on to its dialog as isBusy.
   */
  onBusyChange: (isBusy: boolean) => void;
};

/**
 * The order here is the order in the list. satisfies rejects a value that is no RecordStatus, but
 * it doesn't notice a status that is left out.
 */
const choices = ['PENDING', 'SUCCESS', 'FAIL'] as const satisfies readonly RecordStatus[];

/** The type of an error that the service's answer has left in the comment field. */
const refused = 'server';

export function RecordStatusForm(props: RecordStatusFormProps) {
  const { place, record, testCaseTitle, readOnly, onClose, onBusyChange } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { opened, latest, isGone } = useOpenedRecord(place, record);
  // The comment is always blank here, as it is something to add and not a stored text to edit.
  // Without a record the status starts as PENDING.
  const stored = { status: latest?.status ?? 'PENDING', comment: '' } as const;

  const {
    form,
    record: recordForm,
    isUnsaved,
  } = useKeptForm<RecordStatusFormValues, RecordStatusFormValues>({
    name: `record status ${place.testRunnerId} ${place.testCaseId}`,
    resolver: schemaResolver(RecordStatusFormSchema(t('testRunners.statusUpdateCommentTooLong'))),
    stored,
    // Spaces alone don't count as a comment. With FAIL stored and chosen, a comment of "  " leaves
    // the submit button disabled, while "crash" enables it.
    isUnsaved: (values) => values.comment.trim() !== '',
  });
  const { errors, isSubmitting } = form.formState;
  // Watched so that the swatch and the submit button follow the choice before it is saved.
  const status = form.watch('status');
  const { mutateAsync: save } = useSaveTestRecord({
    errorFeedback: 'notification',
    // Leaves the refusal in the form's own errors, with a type that tells it from a comment that
    // is too long.
    onStepDerivedConflict: () =>
      form.setError('comment', {
        type: refused,
        message: t('testRunners.statusUpdateOverrideCommentRequired'),
      }),
  });
  const isReasonMissing = errors.comment?.type === refused;
  // The focus waits until the submission has ended. As isSubmitting is a dependency, a second
  // refusal in a row brings the focus back again.
  useEffect(() => {
    if (isReasonMissing && !isSubmitting) form.setFocus('comment');
  }, [form, isReasonMissing, isSubmitting]);
  useReportedFlag(isSubmitting, onBusyChange);
  // Once ended, the form takes no more input, but the comment is read-only and not disabled, so
  // its text can still be selected and copied. Cancel keeps working.
  const isEnded = readOnly || isGone;

  const submit = async (values: RecordStatusFormValues) => {
    // The form can end between opening and submitting, so this is checked here as well as on the
    // button.
    if (isEnded) return;
    const typed = values.comment.trim();
    // The status is sent only if it is part of the change, and the comment only if something is
    // left after trimming. In seen the later spreads win: the values of seen go over those of the
    // opening, and these over untested, which fills in when there was no record.
    const isStored = await recordForm.save(values, async (change, seen) => {
      const fields = { ...(change.status && { status: change.status }), ...(typed && { comment: typed }) };
      // With the version of the opening, so that a comment whose reply was lost isn't taken for a new one.
      const { status } = await save({ place, seen: { ...untested, ...opened, ...seen }, change: fields });
      // The status is the one that save answered with, which needn't be the chosen one, and the
      // comment is blank again because it has been sent.
      return { status, comment: '' };
    });
    // Without success there is no notice and the form stays open with what was typed.
    if (!isStored) return;
    showSavedNotice({
      title: t('testRunners.statusUpdateSuccessTitle'),
      message: typed
        ? t('testRunners.statusUpdateWithCommentSuccessMessage')
        : t('testRunners.statusUpdateSuccessMessage'),
    });
    // Called directly, without the leaveForm that Cancel goes through, as everything typed has
    // been stored by now.
    onClose();
  };

  return (
    <form noValidate onSubmit={form.handleSubmit(submit)}>
      <Stack>
        <div>
          <Text fw={600} lineClamp={2} lang={writtenLanguage(testCaseTitle)}>
            {testCaseTitle}
          </Text>
          <Text size="sm" c="dimmed">
            {t('testRunners.statusUpdateModalDescription')}
          </Text>
        </div>
        <Controller
          control={form.control}
          name="status"
          render={({ field }) => (
            <Select
              label={t('testRunners.statusUpdateTargetStatus')}
              description={t('testRunners.statusUpdateTargetStatusHelp')}
              required
              data-autofocus
              data={choices.map((value) => ({ value, label: t(recordStatusLabelKey(value)) }))}
              value={field.value}
              onChange={(value) => value && field.onChange(value)}
              allowDeselect={false}
              leftSection={
                <ColorSwatch
                  size={10}
                  withShadow={false}
                  color={`var(--mantine-color-${recordStatusColor(status)}-filled)`}
                />
              }
              disabled={isEnded}
            />
          )}
        />
        <Textarea
          {...form.register('comment')}
          label={t('testRunners.statusUpdateComment')}
          description={t('testRunners.statusUpdateCommentHelp')}
          placeholder={t('testRunners.statusUpdateCommentPlaceholder')}
          autosize
          minRows={6}
          maxRows={12}
          maxLength={RECORD_COMMENT_LIMIT}
          error={errors.comment?.message}
          readOnly={isEnded}
        />
        {isReasonMissing && (
          <Alert role="alert" color="orange" title={t('testRunners.statusUpdateOverrideRequiredTitle')}>
            {t('testRunners.statusUpdateOverrideRequiredDescription')}
          </Alert>
        )}
        <FieldConflicts
          record={recordForm}
          labelOf={() => t('testRunners.status')}
          textOf={(value) => t(recordStatusLabelKey(String(value)))}
        />
        {isGone && (
          <Alert role="alert" color="orange">
            {t('testRunners.recordGone')}
          </Alert>
        )}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isSubmitting} disabled={isEnded || (status === stored.status && !isUnsaved)}>
            {t('testRunners.statusUpdateSubmit')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
