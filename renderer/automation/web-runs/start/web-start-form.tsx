import { Button, Checkbox, Group, Stack } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { fieldClasses } from '../../../core/forms/field-classes.ts';
import { useLeaveForms } from '../../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { AllowedOrigins } from '../logins/allowed-origins.tsx';
import { ScriptChoice } from './script-choice.tsx';
import type { RunStart } from './use-run-start.ts';
import type { ScriptWriting } from './use-script-writing.ts';
import type { WebRunChoice } from './use-web-run-choice.ts';
import { WebRunStartFailureNotice } from './web-run-start-failure-notice.tsx';
import { WritingFields } from './writing-fields.tsx';

type Props = {
  projectId: string;
  choice: WebRunChoice;
  writing: ScriptWriting;
  run: RunStart;
  isReady: boolean;
  /** The dialog can't be closed. */
  isBusy: boolean;
  /** Nothing may be changed now. */
  isLocked: boolean;
  openCredentials: (() => void) | undefined;
  close: () => void;
};

/** Takes the script, the consent to pictures, and the user's confirmation of having read what will be done. */
export function WebStartForm({
  projectId,
  choice,
  writing,
  run,
  isReady,
  isBusy,
  isLocked,
  ...props
}: Props) {
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { setup, environment, script, credentialKey, hasCredentials, knownFields } = choice;
  const canCapture = setup.data?.evidenceCaptureEnabled === true;
  const [wantsCapture, setWantsCapture] = useState(false);

  // When this text changes, something else would be run than what was reviewed.
  const subjectWith = (login: typeof knownFields) =>
    JSON.stringify([credentialKey, script?.id, script?.hash, writing.instructions, login]);
  const subject = subjectWith(knownFields);
  const [reviewed, setReviewed] = useState('');
  // A stored login that was only read after the review is no change.
  const isLoginNews = reviewed === subjectWith(undefined);
  if (reviewed !== '' && reviewed !== subject) setReviewed(isLoginNews ? subject : '');
  const [isReviewMissed, setIsReviewMissed] = useState(false);

  const isScriptFit = script?.current === true && hasCredentials && writing.isBound;
  const canSubmit = !isLocked && isReady && isScriptFit;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!canSubmit || !setup.data || !environment) return;
    setIsReviewMissed(reviewed === '');
    if (reviewed === '') return;
    const hasStarted = await run.start({
      projectId,
      recordId: setup.data.recordId,
      scriptId: script.id,
      expectedScriptVersion: script.version,
      expectedScriptHash: script.hash,
      expectedEnvironmentVersion: environment.version,
      expectedRecordVersion: setup.data.recordVersion,
      captureEvidence: wantsCapture && canCapture,
    });
    if (!hasStarted) setReviewed('');
  };

  return (
    <form noValidate className="vostrel-web-execution-form" onSubmit={(event) => void submit(event)}>
      <Stack gap="sm">
        <ScriptChoice choice={choice} isLocked={isLocked} />
        <WritingFields {...{ writing, isLocked, isReady }} />
        <Checkbox
          label={t('webExecution.captureConsent')}
          description={t(canCapture ? 'webExecution.captureNotice' : 'webExecution.captureUnavailable')}
          classNames={fieldClasses('vostrel-web-execution-form__capture')}
          disabled={isLocked || !canCapture}
          checked={wantsCapture}
          onChange={({ currentTarget }) => setWantsCapture(currentTarget.checked)}
        />
        {!hasCredentials && (
          <WebRunStartFailureNotice
            code="CREDENTIAL_NOT_FOUND"
            className="vostrel-web-execution-form__login-missing"
            openCredentials={props.openCredentials}
          />
        )}
        {environment && <AllowedOrigins environment={environment} />}
        <Checkbox
          label={t('webExecution.reviewConsent')}
          classNames={fieldClasses('vostrel-web-execution-form__reviewed')}
          disabled={isLocked || !script?.current}
          checked={reviewed !== ''}
          error={isReviewMissed && reviewed === '' && t('webExecution.required')}
          onChange={({ currentTarget }) => setReviewed(currentTarget.checked ? subject : '')}
        />
        <Group justify="flex-end" gap="xs">
          {run.isStarting && (
            <Button color="red" onClick={() => void run.stop()}>
              {t('webExecution.stop')}
            </Button>
          )}
          <Button variant="default" disabled={isBusy} onClick={() => leaveForm(props.close)}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" loading={run.isStarting} disabled={!canSubmit}>
            {t('webExecution.start')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
}
