import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import type { SessionStarts } from '../../devices/sessions/session-starts.ts';
import type { Transport } from '../../devices/webdriver/appium-connection.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';
import { agentCalls } from '../ending/ending-calls.ts';
import { ensure } from '../run/ensure.ts';
import type { LoopCompletion } from '../run/loop-completion.ts';
import type { AgentLender, RegisterStop } from '../run/run-hooks.ts';
import type { RuntimeContext } from '../run/runtime-context.ts';
import type { RuntimeReservation } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import { type ClosedSession, closeSession } from './close-session.ts';
import { LeasedSession } from './leased-session.ts';
import { NativeSession } from './native-session.ts';

type SessionOptions = {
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
  agentLender: AgentLender,
  reservation: RuntimeReservation,
  options: SessionOptions,
): Promise<ClosedSession> {
  const { runId, projectId, packageSnapshot, expectedRunVersion, executionEpoch } = reservation;
  const { control, driver, transport, sessionStarts, appiumUrl } = options;
  const scope = { projectId, runId };

  return agentLender.withExecutionCredential(async (credential, executionSignal) => {
    assertOwn(reservation, credential, driver);
    const caller = { credential, runId, transport };
    const runSignal = joinSignals(options.signal, executionSignal);
    const native = new NativeSession({ driver, sessionStarts, appiumUrl, packageSnapshot });
    const fence = { expectedRunVersion, executionEpoch };
    const session = new LeasedSession({
      scope,
      fence,
      credential,
      caller,
      control,
      driver,
      native,
      runSignal,
    });
    const { lease, stop } = session;
    const unregisterStop = options.registerStop(scope, (intent) => stop.cancel(intent));

    const end = await session.run(options.explore);
    const stopped = stop.finish();
    unregisterStop();
    const isGone = await native.end().then(
      () => true,
      () => false,
    );
    const ended = {
      calls: agentCalls(caller, projectId),
      scope,
      control: options.lastingControl,
      lease,
      runSignal,
      isGone,
    };
    return closeSession(ended, end, await stopped, session.fence);
  });
}

/** The agent is the run's, and so is the device that the driver speaks to. */
function assertOwn(
  { agentId, projectId, deviceKeySnapshot, platform }: RuntimeReservation,
  credential: ExecutionCredential,
  driver: WebDriverClient,
): void {
  ensure(credential.agentId === agentId && credential.projectIds.includes(projectId), 'FORBIDDEN');
  const device = driver.getDeviceBinding();
  const isBound = device.deviceId === deviceKeySnapshot && device.platform === platform.toLowerCase();
  ensure(isBound, 'DEVICE_DISCONNECTED');
}
