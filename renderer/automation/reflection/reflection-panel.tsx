/*
 * Leads the user from choosing a target record, through a comparison and a preview of the change,
 * to confirming and applying it. The state and the requests sit in useReflection; this component
 * lays them out and hands parts of them to the target fields, the comparison, the proposal and the
 * history. The confirmation box and the submit button both depend on isApplicable, and a running
 * apply locks the target fields too. The outcome of an apply is scrolled into view, and a success
 * is also announced.
 */
import { Alert, Button, Checkbox, Stack, Text, Textarea, Title } from '@mantine/core';
import { type FormEvent, useEffect, useRef } from 'react';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import type { MobileRun } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { REFLECTION_MEMO_LIMIT } from '../../core/data/mobile-runs/reflection-form.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ReflectionHistory } from './reflection-history.tsx';
import { ReflectionProposal } from './reflection-proposal.tsx';
import { ReflectionTargetFields } from './reflection-target-fields.tsx';
import './reflection-review.css';
import { selectClasses } from '../../core/forms/field-classes.ts';
import { useStatusLabel } from './status-change.tsx';
import { TestCaseComparison } from './test-case-comparison.tsx';
import { useReflection } from './use-reflection.ts';

/**
 * Without enabled, the panel shows the offline warning, locks the target fields and passes on no
 * retry.
 */
type Props = { run: MobileRun; attemptId: string; enabled: boolean };

/** Puts an attempt's result into a runner's record, after a look at what that changes. */
export function ReflectionPanel({ run, attemptId, enabled }: Props) {
  const { t } = useTranslation();
  const labelOf = useStatusLabel();
  const reflection = useReflection({ run, attemptId, enabled });
  const { choice, preview, review, apply, isApplicable } = reflection;
  const isApplying = apply.isPending;
  // A run that names its own test case record leaves no target to choose, so the target fields
  // stay locked for it.
  const isBound = Boolean(run.testCaseRecordId);
  // The answer appears far above the button.
  const warning = useRef<HTMLDivElement>(null);
  // A new attempt sets isError back to false while it is pending, so a second failure scrolls
  // again. The alert itself depends on needsRecheck and on the preview's error, not on this flag,
  // so the ref may be empty and nothing scrolls then.
  useEffect(() => {
    if (apply.isError) warning.current?.scrollIntoView({ block: 'center' });
  }, [apply.isError]);
  const success = useRef<HTMLDivElement>(null);
  // The green alert is rendered once apply has data, so the ref is set by the time this effect
  // runs. With 'nearest' the page doesn't move if the alert is in view already.
  useEffect(() => {
    if (apply.isSuccess) success.current?.scrollIntoView({ block: 'nearest' });
  }, [apply.isSuccess]);
  // Undefined until an apply has succeeded. The same string feeds the announcement and the green
  // alert, and it keeps a preview error after the success from bringing up the recheck warning.
  const applied = apply.data && `${t('desktopReflection.success')} ${labelOf(apply.data.newStatus)}`;
  useAnnouncement(applied);
  // Without preventDefault the browser would submit the form itself and load the page anew. The
  // promise isn't awaited because the panel reads the outcome from apply.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void reflection.submit();
  };

  return (
    <section className="vostrel-desktop-reflection-review__root">
      <div>
        <Title order={4} size="h5">
          {t('desktopReflection.title')}
        </Title>
        <Text size="sm" c="dimmed">
          {t('desktopReflection.notice')}
        </Text>
      </div>
      {!enabled && <Alert color="yellow">{t('desktopRun.offline')}</Alert>}
      <form noValidate onSubmit={submit}>
        <Stack gap="sm">
          <ReflectionTargetFields
            choice={choice}
            changeTarget={reflection.changeTarget}
            disabled={!enabled || isBound || isApplying}
          />
          <WorkspaceStateView
            loading={preview.isLoading || choice.reads.steps.isLoading}
            error={reflection.failure}
            retry={enabled ? reflection.retry : undefined}
            isRetrying={preview.isFetching}
            centered={false}
          />
          {(review.needsRecheck || (preview.isError && !applied)) && (
            <Alert ref={warning} color="yellow">
              {t('desktopReflection.recheck')}
            </Alert>
          )}
          <TestCaseComparison original={reflection.original} current={reflection.current} />
          {preview.data && (
            <ReflectionProposal preview={preview.data} testCase={reflection.current ?? reflection.original} />
          )}
          <Textarea
            classNames={selectClasses('vostrel-desktop-reflection-review__memo')}
            label={t('desktopReflection.memo')}
            value={reflection.memo}
            onChange={({ currentTarget }) => reflection.setMemo(currentTarget.value)}
            maxLength={REFLECTION_MEMO_LIMIT}
            autosize
            minRows={2}
            maxRows={8}
          />
          <Checkbox
            label={t('desktopReflection.confirm')}
            checked={review.isConfirmed}
            onChange={({ currentTarget }) => review.confirm(currentTarget.checked)}
            disabled={!isApplicable || isApplying}
          />
          {reflection.isInvalid && (
            <Text size="sm" c="red" role="alert">
              {t('desktopReflection.invalid')}
            </Text>
          )}
          <Button type="submit" loading={isApplying} disabled={!isApplicable} w="fit-content">
            {t('desktopReflection.apply')}
          </Button>
        </Stack>
      </form>
      {applied && (
        <Alert ref={success} color="green">
          {applied} ({apply.data?.reflectionId})
        </Alert>
      )}
      <ReflectionHistory run={run} members={reflection.members} />
    </section>
  );
}
