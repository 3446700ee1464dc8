/*
 * Collects a decision and a comment and sends them as one review command. The form state and the
 * commands both come from the caller, so the fields lock whenever any command is running, while
 * the spinner shows only for the review itself.
 */
import { Button, Select, Textarea } from '@mantine/core';
import { Controller } from 'react-hook-form';
import type { WebRunReviewView } from '../../../core/data/web-runs/web-review-records.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { DecisionFormState } from './use-decision-form.ts';
import type { ReviewCommands } from './use-review-commands.ts';

type Props = {
  view: WebRunReviewView;
  form: DecisionFormState;
  commands: ReviewCommands;
};

/** Approves or rejects a run's report. */
export function DecisionForm({ view, form, commands }: Props) {
  const { t } = useTranslation();
  // Reading errors during render is what subscribes this component to them in react-hook-form.
  const { errors } = form.formState;

  const submit = form.handleSubmit(async ({ status, comment }) => {
    // Without a report hash there is no report to decide on, and nothing is sent.
    if (commands.isBusy || !view.reportHash) return;
    // Hash and version name the report and review as shown here, so the decision is tied to what
    // the reader saw. The key is new for each submission, so saving again after a failure is a new
    // request.
    const input = {
      ...{ status, comment },
      expectedReportHash: view.reportHash,
      expectedReviewVersion: view.reviewVersion,
      idempotencyKey: crypto.randomUUID(),
    };
    await commands.send({ kind: 'review', input });
  });

  // The browser's own validation is off, so that errors appear in the fields. The select reports a
  // value instead of an input event and needs a Controller, while the comment can be registered
  // directly.
  return (
    <form noValidate onSubmit={submit} className="vostrel-web-run-review__form">
      <Controller
        control={form.control}
        name="status"
        render={({ field }) => (
          <Select
            label={t('webReview.decision')}
            required
            data={(['APPROVED', 'REJECTED'] as const).map((value) => ({
              value,
              label: t(`webReview.status.${value}`),
            }))}
            value={field.value}
            onChange={(value) => value && field.onChange(value)}
            allowDeselect={false}
            error={errors.status && t('webExecution.required')}
            disabled={commands.isBusy}
            maw={320}
          />
        )}
      />
      <Textarea
        {...form.register('comment')}
        label={t('webReview.comment')}
        autosize
        minRows={2}
        error={errors.comment && t('webReview.commentInvalid')}
        disabled={commands.isBusy}
      />
      <Button
        type="submit"
        w="fit-content"
        loading={commands.running === 'review'}
        disabled={commands.isBusy}
      >
        {t('webReview.save')}
      </Button>
    </form>
  );
}
