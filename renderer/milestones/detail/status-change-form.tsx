/*
 * Asks why a milestone's status changes, showing the present status beside the next one. A submit
 * runs through the schema first, and `onConfirm` then receives the trimmed reason. The form
 * doesn't track its own progress: `isBusy` comes from outside, makes the field read-only and
 * disables cancel. The dialog around it takes its title from `statusChangeTitle`, so that title
 * and the texts in here have to agree on what counts as a completion.
 */
import { Badge, Button, Group, Stack, Text, Textarea } from '@mantine/core';
import { IconArrowRight } from '@tabler/icons-react';
import { type ReactNode, useEffect } from 'react';
import { z } from 'zod';
import type { Milestone, MilestoneStatus } from '../../core/data/milestones/milestone-records.ts';
import { MILESTONE_STATUS_KEYS } from '../../core/data/milestones/milestones.ts';
import { schemaResolver } from '../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useLeaveForms } from '../../core/forms/unsaved-work.tsx';
import { useKeptForm } from '../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  milestone: Milestone;
  nextStatus: MilestoneStatus;
  isBusy: boolean;
  onClose: () => void;
  onConfirm: (reason: string) => Promise<unknown>;
  /** What else there is to decide. */
  children?: ReactNode;
};

/**
 * `part('reason')` gives `vostrel-milestone-status-change-modal__reason`, below the class that the
 * dialog itself carries.
 */
const part = (name: string) => `vostrel-milestone-status-change-modal__${name}`;

/**
 * Used by the schema and by the text area, so that the field stops where the check does.
 */
const maxReasonLength = 2000;
/**
 * Trims before it measures, so spaces around the text don't count. There is no minimum: an empty
 * reason passes and reaches `onConfirm` as ''.
 */
const reasonSchema = z.object({ reason: z.string().trim().max(maxReasonLength) });
const noReason = { reason: '' };

/** The title of the dialog that holds the form. */
export const statusChangeTitle = (nextStatus: MilestoneStatus) =>
  nextStatus === 'DONE' ? 'milestones.completeConfirmTitle' : 'milestones.statusConfirmTitle';

export function StatusChangeForm(props: Props) {
  const { milestone, nextStatus, isBusy, onClose, onConfirm, children } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  // The name holds the milestone's id, so the forms of two milestones have different names. The
  // next status isn't part of it.
  const { form } = useKeptForm({
    name: `milestone status ${milestone.id}`,
    resolver: schemaResolver(reasonSchema),
    initial: noReason,
  });
  const { errors } = form.formState;
  const { setFocus } = form;
  // An effect, as the text area has to be registered and in the page before it can take the focus.
  useEffect(() => setFocus('reason'), [setFocus]);
  // Picks the description and the label of the submit button; every status but DONE shares the
  // general wording.
  const isCompletion = nextStatus === 'DONE';

  return (
    <form noValidate onSubmit={form.handleSubmit(({ reason }) => onConfirm(reason))}>
      <Stack>
        <Text size="sm" className={part('description')}>
          {t(isCompletion ? 'milestones.completeConfirmDescription' : 'milestones.statusConfirmDescription', {
            title: milestone.title,
          })}
        </Text>
        <Group gap="xs" className={part('statuses')}>
          <Badge variant="light" color="gray">
            {t(MILESTONE_STATUS_KEYS[milestone.status])}
          </Badge>
          <IconArrowRight size={16} aria-hidden />
          <Badge variant="light">{t(MILESTONE_STATUS_KEYS[nextStatus])}</Badge>
        </Group>
        <Textarea
          {...form.register('reason')}
          className={part('reason')}
          label={t('milestones.history.reasonLabel')}
          placeholder={t('milestones.history.reasonPlaceholder')}
          autosize
          minRows={3}
          maxRows={12}
          maxLength={maxReasonLength}
          data-autofocus
          readOnly={isBusy}
          error={errors.reason && t('milestones.history.reasonTooLong')}
        />
        {children}
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(onClose)}>
            {t('common.cancel')}
          </Button>
          <SubmitButton loading={isBusy}>
            {t(isCompletion ? 'milestones.complete' : 'milestones.changeStatusAction')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
