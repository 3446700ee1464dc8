import { Button, Checkbox, Group, Select, Stack } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { getNativeWebRunPort } from '../../../core/native-ports/native-web-run-port.ts';
import { WebEnvironmentForm } from '../environments/web-environment-form.tsx';
import { WebCredentialsPanel } from '../logins/web-credentials-panel.tsx';
import { WebLocalApprovalsPanel } from '../logins/web-local-approvals-panel.tsx';
import { ScriptChoice } from './script-choice.tsx';
import { StartNotices } from './start-notices.tsx';
import { useRunChoice } from './use-run-choice.ts';
import { useRunStart } from './use-run-start.ts';
import { WebRunStartFailureNotice } from './web-run-start-failure-notice.tsx';

type Props = {
  projectId: string;
  recordId: string;
  opened: boolean;
  /** This computer is ready for a run. */
  canStart: boolean;
  close: () => void;
  started: (runId: string) => void;
};

/** Has the user read what a web test will do, and starts exactly that. */
export function WebRunStartModal({ projectId, recordId, opened, canStart, close, started }: Props) {
  const { t } = useTranslation();
  const choice = useRunChoice(projectId, recordId);
  const { setup, environment, script, subject, hasCredentials } = choice;
  const [reviewed, setReviewed] = useState('');
  if (reviewed !== '' && reviewed !== subject) setReviewed('');
  const [isReviewMissed, setIsReviewMissed] = useState(false);
  const [wantsCapture, setWantsCapture] = useState(false);
  const [loginRequest, setLoginRequest] = useState({ key: '', nonce: 0 });
  const [areLoginsBusy, setAreLoginsBusy] = useState(false);
  const [areApprovalsBusy, setAreApprovalsBusy] = useState(false);
  const [edited, setEdited] = useState<'new' | 'chosen' | null>(null);
  const [isFormBusy, setIsFormBusy] = useState(false);
  const run = useRunStart({
    onStarted: started,
    onFailed: () => {
      setReviewed('');
      void setup.refetch();
    },
  });

  const { canExecute = false, automationEnabled = false, evidenceCaptureEnabled = false } = setup.data ?? {};
  const isSetupSettled = !setup.isError && !setup.isFetching;
  const isReady = canStart && canExecute && automationEnabled && isSetupSettled;
  const isLocked = run.isStarting || areLoginsBusy || areApprovalsBusy || isFormBusy;
  const canSubmit =
    !isLocked && isReady && script?.current === true && hasCredentials && getNativeWebRunPort() !== null;
  const place = { projectId, recordId };
  const openCredentials =
    isReady && !isLocked && environment
      ? () => setLoginRequest({ key: choice.credentialKey, nonce: Date.now() })
      : undefined;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canSubmit || !setup.data || !environment) return;
    setIsReviewMissed(reviewed === '');
    if (reviewed === '') return;
    void run.start({
      ...place,
      scriptId: script.id,
      expectedScriptVersion: script.version,
      expectedScriptHash: script.hash,
      expectedEnvironmentVersion: environment.version,
      expectedRecordVersion: setup.data.recordVersion,
      captureEvidence: wantsCapture && evidenceCaptureEnabled,
    });
  };

  return (
    <FormDialog
      className="vostrel-web-execution-modal"
      title={t('webExecution.start')}
      size="lg"
      opened={opened}
      onClose={close}
      isBusy={isLocked}
    >
      {edited && (
        <WebEnvironmentForm
          {...place}
          initial={edited === 'chosen' ? environment : undefined}
          enabled={isReady && !run.isStarting}
          done={(id) => {
            setEdited(null);
            run.forgetError();
            choice.chooseEnvironment(id);
          }}
          cancel={() => setEdited(null)}
          reload={() => {
            setEdited(null);
            void setup.refetch();
          }}
          onBusyChange={setIsFormBusy}
        />
      )}
      <Stack gap="sm" display={edited ? 'none' : undefined}>
        <StartNotices setup={setup} isComputerReady={canStart || run.isStarting} />
        {run.errorCode && (
          <WebRunStartFailureNotice
            code={run.errorCode}
            className="vostrel-web-execution-form__failure"
            openCredentials={openCredentials}
          />
        )}
        <Select
          label={t('webExecution.environment')}
          required
          allowDeselect={false}
          disabled={isLocked}
          value={environment?.id ?? null}
          data={choice.environments.map(({ id, name, baseUrl }) => ({
            value: id,
            label: `${name} · ${baseUrl}`,
          }))}
          onChange={(id) => {
            if (!id) return;
            run.forgetError();
            choice.chooseEnvironment(id);
          }}
        />
        <Group gap="xs">
          <Button
            variant="default"
            size="xs"
            disabled={isLocked || !isReady}
            onClick={() => setEdited('new')}
          >
            {t('webExecution.registerEnvironment')}
          </Button>
          {environment && (
            <Button
              variant="default"
              size="xs"
              disabled={isLocked || !isReady}
              onClick={() => setEdited('chosen')}
            >
              {t('webExecution.editEnvironment')}
            </Button>
          )}
        </Group>
        {environment && (
          <>
            <WebCredentialsPanel
              key={`logins ${choice.credentialKey}`}
              {...place}
              environment={environment}
              openRequest={loginRequest.key === choice.credentialKey ? loginRequest.nonce : 0}
              enabled={opened && isReady && !run.isStarting}
              onFieldsChange={choice.noteCredentials}
              onBusyChange={setAreLoginsBusy}
            />
            <WebLocalApprovalsPanel
              key={`approvals ${choice.credentialKey}`}
              {...place}
              environment={environment}
              enabled={opened && canExecute && automationEnabled && isSetupSettled}
              busy={!canStart || run.isStarting}
              onBusyChange={setAreApprovalsBusy}
            />
          </>
        )}
        <form noValidate className="vostrel-web-execution-form" onSubmit={submit}>
          <Stack gap="sm">
            <ScriptChoice choice={choice} isLocked={isLocked} />
            <Checkbox
              label={t('webExecution.captureConsent')}
              description={t(
                evidenceCaptureEnabled ? 'webExecution.captureNotice' : 'webExecution.captureUnavailable',
              )}
              disabled={isLocked || !evidenceCaptureEnabled}
              checked={wantsCapture}
              onChange={({ currentTarget }) => setWantsCapture(currentTarget.checked)}
            />
            {!hasCredentials && (
              <WebRunStartFailureNotice
                code="CREDENTIAL_NOT_FOUND"
                className="vostrel-web-execution-form__login-missing"
                openCredentials={openCredentials}
              />
            )}
            <Checkbox
              label={t('webExecution.reviewConsent')}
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
              <Button variant="default" disabled={isLocked} onClick={close}>
                {t('common.cancel')}
              </Button>
              <Button type="submit" loading={run.isStarting} disabled={!canSubmit}>
                {t('webExecution.start')}
              </Button>
            </Group>
          </Stack>
        </form>
      </Stack>
    </FormDialog>
  );
}
