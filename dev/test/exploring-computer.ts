import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { join } from 'node:path';
import { vi } from 'vitest';
import { setUpComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import type {
  DiscoveryAnswer,
  DiscoveryRunRef,
} from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryState } from '../../shared/contracts/discovery/discovery-state.ts';
import type { Devices } from '../devices/devices.ts';
import type { Service } from '../service/service.ts';
import { connectAgentPhone } from './connect-agent-phone.ts';
import type { ExplorerInput } from './explore-until-killed.ts';
import { openExploringEngine } from './exploring-engine.ts';
import { testLimitMs } from './time-limits.ts';

/** A computer of Seoyeon's that can explore the sample app on a phone of its own. */
export async function openExploringComputer(
  service: Service,
  devices: Devices,
  automationServer: string,
  simulator?: string,
) {
  const { auth, registry, folder, name, restart } = setUpComputer(service);
  const computer = { registry, name };
  const connected = await connectAgentPhone(computer, service, devices, automationServer, simulator);
  const { phoneTools, selection, phone } = connected;
  const { records } = service.control;

  /** The engine as the application has it after a start. */
  const openEngine = (computer = { auth, registry }) => {
    const engine = openExploringEngine(computer, folder, phoneTools, selection);
    const { controller } = engine;
    /** Waits until the run is in one of these phases. */
    const reach = (...phases: DiscoveryState['phase'][]) =>
      vi.waitFor(
        () => {
          const state = controller.getState();
          if (!phases.includes(state.phase)) throw new Error(`${state.phase} ${state.errorCode ?? ''}`);
          return state;
        },
        { timeout: testLimitMs / 2, interval: 20 },
      );
    const answer = (
      run: DiscoveryRunRef,
      interactionRef: string,
      action: DiscoveryAnswer['action'],
      localInputs?: DiscoveryAnswer['localInputs'],
    ) =>
      controller.answer(run, interactionRef, {
        expectedRunVersion: records.discoveryRuns.find(run.runId)?.version ?? 0,
        interactionVersion: 1,
        action,
        answer: null,
        idempotencyKey: randomUUID(),
        ...(localInputs && { localInputs }),
      });
    return {
      ...engine,
      answer,
      reach,
      /** Answers every question until the run is over: after a hand at the phone, or by skipping what it is about. */
      async finish(action: 'CONTINUE' | 'SKIP' = 'CONTINUE') {
        for (;;) {
          const { question, projectId, runId } = await reach('WAITING_USER', 'FINISHED', 'RECOVERY_REQUIRED');
          if (!question) return controller.getState();
          const run = { projectId: projectId ?? '', runId: runId ?? '' };
          if (action === 'CONTINUE') phone.touch({ trail: [{ screen: 'tonight' }], isOpen: true });
          await answer(run, question.interactionRef, action);
        }
      },
    };
  };

  /** Explores in a process of its own, which dies when it is told to: a new run, or on with one that was left. */
  const exploreElsewhere = (left?: DiscoveryRunRef) => {
    const explorer: ExplorerInput = {
      origin: service.origin,
      path: folder.path,
      phoneTools,
      selection,
      left,
    };
    const child = spawn(process.execPath, ['--import', trust, explorerProgram, JSON.stringify(explorer)], {
      // What the killed process leaves behind goes with the folder.
      env: { ...process.env, TMPDIR: folder.path, NODE_EXTRA_CA_CERTS: service.certificate.file },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    /** Resolves when everything is loaded. */
    const begins = async () => {
      const ends = once(child, 'exit').then(() => {
        throw new Error('The explorer has ended before it began');
      });
      await Promise.race([once(child.stdout, 'data'), ends]);
    };
    return { begins, kill: () => kill(child) };
  };
  return {
    selection,
    serial: selection.deviceKeySnapshot,
    phone,
    folder,
    openEngine,
    restart,
    exploreElsewhere,
  };
}

const explorerProgram = join(import.meta.dirname, 'explore-until-killed.ts');
const trust = join(import.meta.dirname, '../service/trust.ts');

async function kill(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return;
  child.kill('SIGKILL');
  await once(child, 'exit');
}
