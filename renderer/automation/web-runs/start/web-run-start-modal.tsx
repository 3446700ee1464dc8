import { Stack } from '@mantine/core';
import { useRef, useState } from 'react';
import type { WebEnvironment } from '../../../../shared/contracts/web-runs/web-environment.ts';
import { useFocusBehind } from '../../../core/controls/focus/use-focus-behind.ts';
import { WorkspaceStateView } from '../../../core/controls/workspace-state-view.tsx';
import { isFirstLoading } from '../../../core/data/reading/use-standing-failure.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DisableEnvironmentDialog } from '../environments/disable-environment-dialog.tsx';
import { WebEnvironmentForm } from '../environments/web-environment-form.tsx';
import { WebGenerationProgress } from '../generation/web-generation-progress.tsx';
import { WebCredentialsPanel } from '../logins/web-credentials-panel.tsx';
import { WebLocalApprovalsPanel } from '../logins/web-local-approvals-panel.tsx';
import { EnvironmentChoice } from './environment-choice.tsx';
import { StartForm } from './start-form.tsx';
import { StartNotices } from './start-notices.tsx';
import { useRunChoice } from './use-run-choice.ts';
import { useRunStart } from './use-run-start.ts';
import { useScriptWriting } from './use-script-writing.ts';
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

/** Brings the reason into view, far above the button that was pressed. */
const focusOnce = (notice: HTMLElement | null) => notice?.focus();

/** Has the user read what a web test will do, and starts exactly that. */
export function WebRunStartModal({ projectId, recordId, opened, canStart, close, started }: Props) {
  const { t } = useTranslation();
  const place = { projectId, recordId };
  const choice = useRunChoice(projectId, recordId);
  const { setup, environment, credentialKey } = choice;
  const writing = useScriptWriting({ ...place, opened, canStart }, choice);
  const { generation } = writing;

  const noRequest = { key: '', nonce: 0 };
  const [loginRequest, setLoginRequest] = useState(noRequest);
  // One that was served must not open the dialog again when its environment is chosen another time.
  if (loginRequest.nonce !== 0 && loginRequest.key !== credentialKey) setLoginRequest(noRequest);

  // As it was when its form opened: what somebody else changed since then must not be written over.
  const [edited, setEdited] = useState<WebEnvironment | 'new' | null>(null);
  const initial = edited === 'new' ? null : edited;
  const startForm = useRef<HTMLDivElement>(null);
  useFocusBehind(startForm, edited !== null);
  const [toDisable, setToDisable] = useState<WebEnvironment | null>(null);
  const [isDisabling, setIsDisabling] = useState(false);
  const [isEnvironmentChanged, setIsEnvironmentChanged] = useState(false);
  const [areLoginsBusy, setAreLoginsBusy] = useState(false);
  const [areApprovalsBusy, setAreApprovalsBusy] = useState(false);
  const [isEnvironmentBusy, setIsEnvironmentBusy] = useState(false);
  const run = useRunStart({
    onStarted: started,
    onFailed: () => void setup.refetch(),
  });

  const { canExecute = false, automationEnabled = false } = setup.data ?? {};
  const isSetupSettled = !setup.isError && !setup.isFetching;
  const isReady = canStart && canExecute && automationEnabled && isSetupSettled;
  const isBusy = run.isStarting || areLoginsBusy || areApprovalsBusy || isEnvironmentBusy;
  const isLocked = isBusy || generation.active;
  const isIdle = !run.isStarting && !generation.active;
  const openCredentials =
    isReady && !isLocked && environment
      ? () => setLoginRequest({ key: credentialKey, nonce: Date.now() })
      : undefined;
  const chooseEnvironment = (id: string) => {
    run.forgetError();
    choice.chooseEnvironment(id);
  };

  const reload = async () => {
    await setup.refetch();
    setEdited(null);
    setIsDisabling(false);
  };

  return (
    <FormDialog
      className="vostrel-web-execution-modal"
      title={t(
        initial
          ? 'webExecution.editEnvironment'
          : edited
            ? 'webExecution.registerEnvironment'
            : 'webExecution.start',
      )}
      size="lg"
      opened={opened}
      onClose={close}
      isBusy={isBusy}
    >
      {edited && (
        <WebEnvironmentForm
          {...place}
          initial={initial ?? undefined}
          enabled={isReady && isIdle}
          done={(id) => {
            if (initial) setIsEnvironmentChanged(true);
            setEdited(null);
            chooseEnvironment(id);
          }}
          cancel={() => setEdited(null)}
          reload={reload}
          onBusyChange={setIsEnvironmentBusy}
        />
      )}
      <DisableEnvironmentDialog
        {...place}
        environment={toDisable}
        opened={isDisabling}
        isBusy={isEnvironmentBusy}
        enabled={isReady}
        close={() => setIsDisabling(false)}
        disabled={() => {
          setIsDisabling(false);
          setIsEnvironmentChanged(true);
          chooseEnvironment('');
        }}
        reload={reload}
        onBusyChange={setIsEnvironmentBusy}
      />
      <Stack ref={startForm} gap="sm" display={edited ? 'none' : undefined}>
        <StartNotices setup={setup} source={writing.source} isComputerReady={canStart || run.isStarting} />
        {run.errorCode && (
          <div ref={focusOnce} tabIndex={-1}>
            <WebRunStartFailureNotice
              code={run.errorCode}
              className="vostrel-web-execution-form__failure"
              openCredentials={openCredentials}
            />
          </div>
        )}
        {isFirstLoading(setup) ? (
          <WorkspaceStateView loading />
        ) : (
          <>
            <WebGenerationProgress
              {...generation}
              visible={generation.pointer !== null || generation.error !== null}
              cancelRequested={generation.pointer?.cancelRequested === true}
              failed={generation.error !== null}
              canCancel={writing.canCancel}
              environmentName={
                choice.environments.find(({ id }) => id === generation.pointer?.environmentId)?.name
              }
              onCancel={generation.cancel}
              onRefresh={generation.refresh}
            />
            <EnvironmentChoice
              {...{ choice, isLocked, isReady }}
              isChanged={isEnvironmentChanged}
              onChoose={chooseEnvironment}
              onRegister={() => setEdited('new')}
              onEdit={() => environment && setEdited(environment)}
              onDisable={() => {
                setToDisable(environment ?? null);
                setIsDisabling(true);
              }}
            />
            {environment && (
              <>
                <WebCredentialsPanel
                  key={`logins ${credentialKey}`}
                  {...place}
                  environment={environment}
                  openRequest={loginRequest.nonce}
                  enabled={opened && isReady && isIdle}
                  onFieldsChange={choice.noteCredentials}
                  onBusyChange={setAreLoginsBusy}
                />
                <WebLocalApprovalsPanel
                  key={`approvals ${credentialKey}`}
                  {...place}
                  environment={environment}
                  enabled={opened && canExecute && automationEnabled && isSetupSettled}
                  busy={!canStart || !isIdle}
                  onBusyChange={setAreApprovalsBusy}
                />
              </>
            )}
            <StartForm
              {...{ projectId, choice, writing, run, isReady, isBusy, isLocked, openCredentials, close }}
            />
          </>
        )}
      </Stack>
    </FormDialog>
  );
}
