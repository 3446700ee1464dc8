import { CheckpointReceipt } from '../../../shared/contracts/discovery/discovery-checkpoint.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import type { SessionStarts } from '../../devices/sessions/session-starts.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { joinSignals } from '../../host/cancellation/cancellation.ts';
import { raceAbort } from '../../host/cancellation/race-abort.ts';
import { codeOf } from '../../host/diagnostics/request-log.ts';
import { runLogged } from '../../host/diagnostics/run-logged.ts';
import { DiscoveryStopCoordinator } from '../ending/stop-coordinator.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';
import type { LoopCompletion } from '../run/loop-completion.ts';
import type { ExecutionCore, RegisterStop } from '../run/run-hooks.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { RuntimeReservation, SessionOutcome } from '../run/session-records.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import type { DiscoveryRunControl } from '../service/run-control.ts';
import { closeSession, type LocalEnd } from './close-session.ts';
import { NativeSession } from './native-session.ts';
import { postLeaseRenewal } from './post-lease-renewal.ts';
import { RunLeaseKeeper } from './run-lease-keeper.ts';

export type LeasedSessionOptions = {
  signal: AbortSignal;
  control: Pick<DiscoveryRunControl, 'readRun' | 'submit'>;
  /** Speaks for the user also when the run was given up. */
  lastingControl: Pick<DiscoveryRunControl, 'readRun'>;
  driver: WebDriverClient;
  sessionStarts: SessionStarts;
  appiumUrl: string;
  explore: (context: RuntimeContext) => Promise<LoopCompletion>;
  registerStop: RegisterStop;
  transport?: Transport | undefined;
};

/**
 * Explores under the run's lease and leaves the run in a state that the service and this computer agree on: settled,
 * or unconfirmed and thus to be recovered.
 */
export async function runLeasedSession(
  core: ExecutionCore,
  reservation: RuntimeReservation,
  options: LeasedSessionOptions,
): Promise<SessionOutcome> {
  const { runId, projectId, agentId, deviceKeySnapshot, platform, packageSnapshot } = reservation;
  const { control, driver, transport } = options;
  const scope = { projectId, runId };

  return core.withExecutionCredential(async (credential, executionSignal) => {
    ensure(credential.agentId === agentId && credential.projectIds.includes(projectId), 'FORBIDDEN');
    const binding = driver.getDeviceBinding();
    const isBound = binding.deviceId === deviceKeySnapshot && binding.platform === platform.toLowerCase();
    ensure(isBound, 'DEVICE_DISCONNECTED');

    const caller: RunCaller = { credential, runId, transport, sendsAgain: true };
    const { expectedRunVersion, executionEpoch } = reservation;
    let fence: RunFence = { expectedRunVersion, executionEpoch };
    const adopt = (next: RunFence) => {
      fence = parseOrFail(RunFence, next);
    };

    const lease = new RunLeaseKeeper({
      ...scope,
      fence: () => fence,
      renew: (request, signal) => postLeaseRenewal(caller, request, signal),
    });
    const runSignal = joinSignals(options.signal, executionSignal);
    const signal = joinSignals(runSignal, lease.signal);
    const stopSwitch = new AbortController();
    lease.signal.addEventListener('abort', () => {
      if (!lease.retiredByControl) stopSwitch.abort(lease.signal.reason);
    });
    const lifetimeSignal = joinSignals(runSignal, stopSwitch.signal);
    const { appiumUrl, sessionStarts } = options;
    const native = new NativeSession({ driver, sessionStarts, appiumUrl, packageSnapshot });
    const startNative = (begin: () => Promise<void>) => {
      lease.assertPreparing();
      signal.throwIfAborted();
      return begin();
    };

    const stop = new DiscoveryStopCoordinator({
      scope,
      control,
      lifetimeSignal: runSignal,
      fence: () => fence,
      adoptStopFence: adopt,
      async retireAndDrain() {
        stopSwitch.abort(new DiscoveryContractError('LEASE_LOST'));
        await lease.retireAndDrain();
      },
    });
    const unregisterStop = options.registerStop(scope, (intent) => stop.cancel(intent));

    const context: RuntimeContext = {
      ...scope,
      signal,
      lifetimeSignal,
      lease,
      credential,
      driver,
      fence: () => ({ ...fence }),
      adoptFence(next) {
        signal.throwIfAborted();
        adopt(next);
      },
      command: () => lease.command(),
      async beforeCommand(expected) {
        signal.throwIfAborted();
        await lease.beforeCommand(expected);
        signal.throwIfAborted();
      },
      transition: (step) => lease.transition(async () => adopt(await step())),
      async suspendNative() {
        signal.throwIfAborted();
        lease.assertCurrent();
        await native.suspend();
      },
      resumeNative: () => startNative(() => native.resume(signal)),
    };

    let end: LocalEnd;
    try {
      signal.throwIfAborted();
      await lease.start();
      await startNative(() => native.start(signal));
      const explore = () => raceAbort(lifetimeSignal, () => options.explore(context));
      assertFinalizing(await runLogged('EXPLORE', explore), fence);
      runSignal.throwIfAborted();
      end = { outcome: 'COMPLETED', errorCode: null };
    } catch (error) {
      end = runSignal.aborted
        ? { outcome: 'CANCELLED', errorCode: null }
        : { outcome: 'FAILED', errorCode: lease.failureCode ?? codeOf(error) };
    }
    lease.stop();
    const stopped = stop.finish();
    unregisterStop();

    const isGone = await native.end().then(
      () => true,
      () => false,
    );
    const ended = { caller, scope, control: options.lastingControl, lease, runSignal, isGone };
    return closeSession(ended, end, await stopped, fence);
  });
}

function assertFinalizing({ source, receipt: given }: LoopCompletion, fence: RunFence): void {
  const schema = source === 'CHECKPOINT' ? CheckpointReceipt : InteractionResolution;
  const receipt = parseOrFail(schema, given, 'PROTOCOL_UNSUPPORTED');
  const isAtFence =
    receipt.status === 'FINALIZING' &&
    receipt.currentStatus === 'FINALIZING' &&
    receipt.acceptedRunVersion === fence.expectedRunVersion &&
    receipt.currentRunVersion === fence.expectedRunVersion &&
    receipt.executionEpoch === fence.executionEpoch &&
    receipt.currentExecutionEpoch === fence.executionEpoch;
  ensure(isAtFence, 'VERSION_CONFLICT');
}
