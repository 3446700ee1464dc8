import { Alert, Button, ColorSwatch, Group, Select, Stack, Text, Textarea } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useEffect } from 'react';
import { Controller, useForm } from 'react-hook-form';
import type { RecordStatus, TestRecordInput } from '../../core/data/milestones/milestone-records.ts';
import {
  RECORD_COMMENT_LIMIT,
  RecordStatusFormSchema,
  type RecordStatusFormValues,
  recordStatusColor,
  recordStatusLabelKey,
} from '../../core/data/test-records/record-status.ts';
import { useSaveTestRecord } from '../../core/data/test-records/test-records.ts';
import type { UpdatedAt } from '../../core/data/version-tokens.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useReportedFlag } from '../../core/forms/use-reported-flag.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { writtenLanguage } from '../../core/language/written-language.ts';

export type RecordStatusFormProps = Pick<TestRecordInput, 'projectId' | 'testRunnerId' | 'testCaseId'> & {
  testCaseTitle: string;
  currentStatus: RecordStatus;
  testerId: string | null;
  /** Of the record as it was last read; none when there is no record yet. */
  expectedUpdatedAt?: UpdatedAt;
  /** Nothing can be saved, as when offline; what is half written stays. */
  readOnly: boolean;
  onClose: () => void;
  onBusyChange: (isBusy: boolean) => void;
};

const choices = ['PENDING', 'SUCCESS', 'FAIL'] as const satisfies readonly RecordStatus[];

/** The type of an error that the service's answer has left in the comment field. */
const refused = 'server';

export function RecordStatusForm(props: RecordStatusFormProps) {
  const { testCaseTitle, currentStatus, readOnly, onClose, onBusyChange, ...record } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const form = useForm<RecordStatusFormValues, unknown, RecordStatusFormValues>({
    values: { status: currentStatus, comment: '' },
    // A status that somebody else sets meanwhile takes no half-written comment away.
    resetOptions: { keepDirtyValues: true },
    resolver: schemaResolver(RecordStatusFormSchema(t('testRunners.statusUpdateCommentTooLong'))),
  });
  const { errors, isSubmitting } = form.formState;
  const [status, comment] = form.watch(['status', 'comment']);
  const { mutateAsync: save } = useSaveTestRecord({
    errorFeedback: 'notification',
    onStepDerivedConflict: () =>
      form.setError('comment', {
        type: refused,
        message: t('testRunners.statusUpdateOverrideCommentRequired'),
      }),
  });
  const isReasonMissing = errors.comment?.type === refused;
  useEffect(() => {
    // The field is disabled until the refusal has been taken in.
    if (isReasonMissing && !isSubmitting) form.setFocus('comment');
  }, [form, isReasonMissing, isSubmitting]);
  useUnsavedWork(comment.trim() !== '');
  useKeptForm(`record status ${record.testRunnerId} ${record.testCaseId}`, form);
  useReportedFlag(isSubmitting, onBusyChange);

  const submit = async ({ status, comment: typed }: RecordStatusFormValues) => {
    if (readOnly) return;
    const comment = typed.trim();
    if (!(await awaitSuccess(save({ ...record, status, ...(comment && { comment }) })))) return;
    notifications.show({
      color: 'green',
      title: t('testRunners.statusUpdateSuccessTitle'),
      message: comment
        ? t('testRunners.statusUpdateWithCommentSuccessMessage')
        : t('testRunners.statusUpdateSuccessMessage'),
    });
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
              disabled={isSubmitting}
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
          disabled={isSubmitting}
        />
        {isReasonMissing && (
          <Alert color="orange" title={t('testRunners.statusUpdateOverrideRequiredTitle')}>
            {t('testRunners.statusUpdateOverrideRequiredDescription')}
          </Alert>
        )}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isSubmitting} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton
            loading={isSubmitting}
            disabled={readOnly || (status === currentStatus && comment.trim() === '')}
          >
            {t('testRunners.statusUpdateSubmit')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
