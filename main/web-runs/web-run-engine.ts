/*
 * The life of a web test, which `WebRunController` begins and cleans up after. `LocalWebRun` carries it out:
 * 1. `claimRun` has the service create the run and takes it over. From then on `RunAuthority` renews its lease, and a run
 *    that loses it is stopped.
 * 2. The user is asked about addresses within the own network (`approvals/`).
 * 3. `WebExecutionRun` opens a browser of its own. Another process guards that (`browser/`) and ends it even if this one
 *    dies, and all that its page asks for goes through the run's proxy (`network/`).
 * 4. `ScriptRunner` takes the steps: it finds what each is about (`page/`) and acts on it as a user would (`actions/`).
 * 5. `closeRun` proves that nothing of the browser is left, and only then another run may begin.
 * The journal learns of each step before it is taken, and keeps the events until the service has them (`journal/`). After a
 * crash the run doesn't go on: the next start cleans up after it and sends what is left (`replay-outboxes.ts`).
 */

import { join } from 'node:path';
import type { AgentState } from '../../shared/contracts/channels/agent-state.ts';
import { LocalWebBoundaryError } from '../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunStartRequest, WebRunState } from '../../shared/contracts/web-runs/web-run-state.ts';
import type { DeviceUse } from '../core/activity/device-use.ts';
import type { StopOptions } from '../core/agent/agent-executions.ts';
import { AgentFailure } from '../core/agent/agent-failure.ts';
import type { AgentRegistry } from '../core/agent/agent-registry.ts';
import { readRecentAccount } from '../core/agent/current-account.ts';
import type { DesktopAuth } from '../core/auth/desktop-auth.ts';
import type { ConfirmLocalAddresses } from '../core/consent/consent-questions.ts';
import type { SecureFolder } from '../core/storage/secure-json-store.ts';
import { LocalApprovalIpcHandler } from './approvals/local-approval-ipc-handler.ts';
import { openLocalApprovalStore } from './approvals/local-approval-store.ts';
import { resolveLocalApprovals } from './approvals/resolve-local-approvals.ts';
import { type BindEnvironment, forgetProject } from './credentials/local-settings.ts';
import { WebCredentialIpcHandler } from './credentials/web-credential-ipc-handler.ts';
import { openWebCredentialVault } from './credentials/web-credential-vault.ts';
import { runWebExecution } from './execution/run-web-execution.ts';
import { openWebRunJournal } from './journal/web-run-journal.ts';
import { lendAgent } from './run/lend-agent.ts';
import { WebRunController } from './run/web-run-controller.ts';
import type { BindUser } from './run/web-run-user-control.ts';
import { confirmLocalTargetCleanup } from './service-client/confirm-local-target-cleanup.ts';
import { createWebCredentialAuthorizer } from './service-client/web-credential-authorizer.ts';
import { createWebRunServerClient } from './service-client/web-run-server-client.ts';

type WebRunEngineOptions = {
  secureFolder: SecureFolder;
  auth: Pick<
    DesktopAuth,
    | 'getRecentSession'
    | 'getServerUrl'
    | 'getSessionBinding'
    | 'createWebRunUserControl'
    | 'createWebCredentialAccess'
  >;
  deviceUse: Pick<DeviceUse, 'isRefused'>;
  agentRegistry: Pick<AgentRegistry, 'withExecutionCredential'>;
  /** Makes this computer an agent of the project. */
  ensureAgentProject: (projectId: string) => Promise<AgentState>;
  /** The program that guards a run's browser. */
  browserWorkerEntry: string;
  /** Instead of the installed Google Chrome. */
  browserPath?: string | undefined;
};

/** Runs web tests in a browser of their own. */
export function createWebRunEngine(options: WebRunEngineOptions) {
  const { secureFolder, auth, agentRegistry, browserWorkerEntry, browserPath } = options;
  const journal = openWebRunJournal(secureFolder);
  const vault = openWebCredentialVault(secureFolder);
  const approvals = openLocalApprovalStore(secureFolder);
  let confirm: ConfirmLocalAddresses = async () => false;

  const bindUser: BindUser = ({ projectId, credential, targetProof, executionToken }, signal) => {
    const agentHeaders = () => {
      const token = executionToken();
      return { agentToken: credential.token, targetProof, ...(token && { executionToken: token }) };
    };
    return auth.createWebRunUserControl(projectId, agentHeaders, signal, createWebRunServerClient);
  };
  const isTaken = () => options.deviceUse.isRefused('webProject');
  const controller = new WebRunController({
    journal,
    vault,
    approvals,
    browser: browserPath ? { executablePath: browserPath } : { channel: 'chrome' },
    browserWorkerEntry,
    browserWorkerDirectory: join(secureFolder.path, 'web-run-workers'),
    browserProfileDirectory: join(secureFolder.path, 'web-profiles'),
    approve: (snapshot, signal, scope) =>
      resolveLocalApprovals({ snapshot, signal, scope, store: approvals, confirm }),
    async ensureProject(projectId) {
      if (isTaken()) throw new LocalWebBoundaryError('LOCAL_TARGET_BUSY');
      const state = await options.ensureAgentProject(projectId);
      if ('error' in state) throw new AgentFailure(state.error);
    },
    withAgent: lendAgent({ agentRegistry, isTaken }),
    login: () => auth.getSessionBinding(),
    bindUser,
    run: runWebExecution,
    cleanup: confirmLocalTargetCleanup,
  });

  const webRunService = {
    /** A run that cannot start may also fail: the page gets the code of a `LocalWebBoundaryError`. */
    start: (request: WebRunStartRequest) => controller.start(request),
    async stop(stop?: StopOptions): Promise<WebRunState> {
      await controller.stop(stop);
      return controller.state();
    },
    state: async () =>
      controller.state((await readRecentAccount(auth)) ?? undefined, auth.getSessionBinding()),
    async recover(): Promise<WebRunState> {
      await controller.recover();
      return controller.state();
    },
    forget: () => controller.forget(),
    selectProject: (projectId: string | null) => controller.selectProject(projectId),
    isRunning: () => controller.isRunning,
    /** Whether a run, or the cleaning up after one, is outstanding. */
    hasPending: () => !controller.state().cleanupConfirmed,
    hasUnsentResults: ({ agentId }: { agentId: string }) => journal.hasUnsent(agentId),
    setConfirmation(callback: ConfirmLocalAddresses): void {
      confirm = callback;
    },
  };

  const bind: BindEnvironment = (scope, signal) =>
    auth.createWebCredentialAccess(scope, signal, createWebCredentialAuthorizer);
  const isBusy = () => !controller.canManageLocalSettings();
  const webCredentialService = new WebCredentialIpcHandler({
    vault,
    approvals,
    bind,
    localTarget: (serverUrl) => journal.identity(serverUrl).localTargetId,
    isBusy,
  });
  const localApprovalService = new LocalApprovalIpcHandler({
    store: approvals,
    bind,
    isBusy,
    accessLost: (scope) => forgetProject({ vault, approvals }, scope),
  });
  return { webRunService, webCredentialService, localApprovalService };
}

export type WebRunService = ReturnType<typeof createWebRunEngine>['webRunService'];
