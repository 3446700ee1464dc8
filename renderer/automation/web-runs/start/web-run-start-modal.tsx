import { Stack } from '@mantine/core';
import { useRef, useState } from 'react';
import { useFocusBehind } from '../../../core/controls/focus/use-focus-behind.ts';
import { WorkspaceStateView } from '../../../core/controls/states/workspace-state-view.tsx';
import { isFirstLoading } from '../../../core/data/reading/use-standing-failure.ts';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DisableEnvironmentDialog } from '../environments/disable-environment-dialog.tsx';
import { WebEnvironmentForm } from '../environments/web-environment-form.tsx';
import { WebGenerationProgress } from '../generation/web-generation-progress.tsx';
import { WebCredentialsPanel } from '../logins/web-credentials-panel.tsx';
import { WebLocalApprovalsPanel } from '../logins/web-local-approvals-panel.tsx';
import { EnvironmentChoice } from './environment-choice.tsx';
import { StartNotices } from './start-notices.tsx';
import { useEnvironmentWork } from './use-environment-work.ts';
import { useRunStart } from './use-run-start.ts';
import { useScriptWriting } from './use-script-writing.ts';
import { useWebRunChoice } from './use-web-run-choice.ts';
import { WebRunStartFailureNotice } from './web-run-start-failure-notice.tsx';
import { WebStartForm } from './web-start-form.tsx';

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

/** Shows what a web test will do, and starts exactly that. */
export function WebRunStartModal({ projectId, recordId, opened, canStart, close, started }: Props) {
  const { t } = useTranslation();
  const place = { projectId, recordId };
  const choice = useWebRunChoice(projectId, recordId);
  const { setup, environment, credentialKey } = choice;
  const writing = useScriptWriting({ ...place, opened, canStart }, choice);
  const { generation } = writing;

  const noRequest = { key: '', nonce: 0 };
  const [loginRequest, setLoginRequest] = useState(noRequest);
  // A request to open the login dialog must not open it again when its environment is chosen another time.
  if (loginRequest.nonce !== 0 && loginRequest.key !== credentialKey) setLoginRequest(noRequest);

  const run = useRunStart({
    onStarted: started,
    onFailed: () => void setup.refetch(),
  });
  const chooseEnvironment = (id: string) => {
    run.forgetError();
    choice.chooseEnvironment(id);
  };
  const work = useEnvironmentWork(recordId, chooseEnvironment);
  const startForm = useRef<HTMLDivElement>(null);
  useFocusBehind(startForm, work.isEditing);
  const [areLoginsBusy, setAreLoginsBusy] = useState(false);
  const [areApprovalsBusy, setAreApprovalsBusy] = useState(false);

  const { canExecute = false, automationEnabled = false } = setup.data ?? {};
  const isSetupSettled = !setup.isError && !setup.isFetching;
  const isReady = canStart && canExecute && automationEnabled && isSetupSettled;
  const isBusy = run.isStarting || areLoginsBusy || areApprovalsBusy || work.isBusy;
  const isLocked = isBusy || generation.active;
  const isIdle = !run.isStarting && !generation.active;
  const openCredentials =
    isReady && !isLocked && environment
      ? () => setLoginRequest({ key: credentialKey, nonce: Date.now() })
      : undefined;
  // Somebody else may have disabled it meanwhile.
  const edited = choice.environments.find(({ id }) => id === work.initial?.id) ?? work.initial;
  const reloadAndLeave = async () => {
    await setup.refetch();
    work.leave();
  };

  return (
    <FormDialog
      className="vostrel-web-execution-modal"
      title={t(
        work.initial
          ? 'webExecution.editEnvironment'
          : work.isEditing
            ? 'webExecution.registerEnvironment'
            : 'webExecution.start',
      )}
      size="lg"
      opened={opened}
      onClose={close}
      isBusy={isBusy}
    >
      {work.isEditing && (
        <WebEnvironmentForm
          {...place}
          environment={edited}
          isAllowed={canExecute && automationEnabled}
          enabled={isReady && isIdle}
          done={work.saved}
          cancel={work.leave}
          reload={setup.refetch}
          onBusyChange={work.setIsBusy}
        />
      )}
      <DisableEnvironmentDialog
        {...place}
        environment={work.toDisable}
        opened={work.isDisabling}
        isBusy={work.isBusy}
        enabled={isReady}
        close={work.leave}
        disabled={work.disabled}
        reload={reloadAndLeave}
        onBusyChange={work.setIsBusy}
      />
      <Stack ref={startForm} gap="sm" display={work.isEditing ? 'none' : undefined}>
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
              isChanged={work.isChanged}
              onChoose={chooseEnvironment}
              onRegister={work.register}
              onEdit={() => environment && work.edit(environment)}
              onDisable={() => work.disable(environment)}
            />
            {environment && (
              <>
                <WebCredentialsPanel
                  key={`logins ${environment.id}`}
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
            <WebStartForm
              {...{ projectId, choice, writing, run, isReady, isBusy, isLocked, openCredentials, close }}
            />
          </>
        )}
      </Stack>
    </FormDialog>
  );
}
