/*
 * Builds a whole web run engine over a test computer's folder, with the questions to the user and
 * the use of the phone replaced by mocks. Tests drive the returned services and look at the files
 * through stores of their own.
 */
import { join } from 'node:path';
import { vi } from 'vitest';
import { setUpComputer } from '../../core/agent/agent-computer.fixture.ts';
import { createEnsureAgentProject } from '../../core/agent/ensure-agent-project.ts';
import type { ConfirmLocalAddresses } from '../../core/consent/consent-questions.ts';
import { openLocalApprovalStore } from '../approvals/local-approval-store.ts';
import { openWebCredentialVault } from '../credentials/web-credential-vault.ts';
import { openWebRunJournal } from '../journal/web-run-journal.ts';
import { createWebRunEngine } from '../web-run-engine.ts';

type Computer = Pick<ReturnType<typeof setUpComputer>, 'auth' | 'registry'>;

/** A computer whose user shows this project and says yes to every local address. */
export function setUpWebRunComputer(
  service: Parameters<typeof setUpComputer>[0],
  projectId: string,
  browserPath: string | undefined,
) {
  const computer = setUpComputer(service);
  const { folder } = computer;
  const confirm = vi.fn<ConfirmLocalAddresses>(async () => true);
  // Reports that no phone test is running until a test changes the answer.
  const deviceUse = { isRefused: vi.fn(() => false) };

  // Takes the login and the registry as arguments, so that a restarted computer can bring its own.
  // The folder and the mocks stay the same, so a changed answer also holds for a reopened engine.
  function openEngine({ auth, registry }: Computer) {
    const engine = createWebRunEngine({
      secureFolder: folder,
      auth,
      agentRegistry: registry,
      deviceUse,
      ensureAgentProject: createEnsureAgentProject({
        registry,
        auth,
        agentName: folder.path,
        isLocallyBusy: () => false,
        hasUnfinishedWork: () => false,
      }),
      browserWorkerEntry: join(import.meta.dirname, '../../web-browser-worker.ts'),
      browserPath,
    });
    engine.webRunService.setConfirmation(confirm);
    engine.webRunService.selectProject(projectId);
    return engine;
  }

  // The journal, the vault and the approvals are opened separately over the same folder, so they
  // show what was stored and not what the engine holds in memory.
  return {
    ...computer,
    ...openEngine(computer),
    confirm,
    deviceUse,
    journal: openWebRunJournal(folder),
    vault: openWebCredentialVault(folder),
    approvals: openLocalApprovalStore(folder),
    /** Another process of the application over the same files. */
    reopen: () => openEngine(computer.restart()),
  };
}
