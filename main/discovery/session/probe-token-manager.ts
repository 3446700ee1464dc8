import { randomUUID } from 'node:crypto';
import { isSameRun } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { sendAgain, sendUntilAnswered } from '../../core/http/send-again.ts';
import { isSameAccount } from '../../core/session/local-identity.ts';
import { ensure, isSameRecord, parseOrFail, withCodes } from '../run/ensure.ts';
import { outlastLimit } from '../run/outlast-limit.ts';
import { isPassingRefusal } from '../run/passing-refusal.ts';
import { fenceOfRun, isSameFence } from '../run/run-position.ts';
import type { SessionSelection } from '../run/session-records.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';
import type { DiscoveryUserAccess } from '../service/discovery-user-access.ts';
import type { ModelProbeReceipt } from '../service/start-client.ts';

/** A token with less left is renewed before it is used. */
const marginMs = 60_000;
/** A model that has refused so often in a row is left alone. */
const mostRefusals = 3;

export type ProbeTokenManager = {
  current(): string;
  /** A token that lasts for the next request to the model. */
  ensureFresh(signal: AbortSignal): Promise<string>;
  /** Takes a new token after an answered question: the user may have taken longer than the last one lasts. */
  resume(resolution: InteractionResolution, signal: AbortSignal): Promise<void>;
};

type Probed = Pick<SessionSelection, 'probeId' | 'selectedModel' | 'packageSnapshot'>;

/** Keeps a fresh proof that the session's model can be used. A proof made while the run has moved does not count. */
export function createProbeTokenManager(
  userAccess: Pick<DiscoveryUserAccess, 'createDiscoveryUserStart'>,
  control: Pick<DiscoveryRunControl, 'scope' | 'identity' | 'signal' | 'readRun'>,
  { probeId, selectedModel, packageSnapshot }: Probed,
): ProbeTokenManager {
  let token = { probeId, expiresAt: readExpiry(probeId) };
  let isBusy = false;
  let lastAnswer: InteractionResolution | undefined;

  async function readOwnRun(signal: AbortSignal): Promise<DiscoveryRunSummary> {
    const run = await sendUntilAnswered(signal, () => control.readRun(control.scope, signal));
    const isOwn =
      run.isOwner &&
      isSameRun(run, control.scope) &&
      run.selectedModel === selectedModel &&
      run.packageSnapshot === packageSnapshot;
    ensure(isOwn, 'VERSION_CONFLICT');
    return run;
  }

  /** Probes the model, and reads the run before and after that to see that it has not moved. */
  async function probe(
    signal: AbortSignal,
    assertPosition: (run: DiscoveryRunSummary) => void,
    isUnmoved: (before: DiscoveryRunSummary, after: DiscoveryRunSummary) => boolean,
  ): Promise<ModelProbeReceipt> {
    const before = await readOwnRun(signal);
    assertPosition(before);
    const start = userAccess.createDiscoveryUserStart(control.scope.projectId, signal);
    try {
      ensure(isSameAccount(start.identity, control.identity), 'FORBIDDEN');
      const ask = () => {
        const key = randomUUID();
        return sendUntilAnswered(signal, () => start.probeModel(selectedModel, key, signal));
      };
      const receipt = await outlastLimit(signal, () => {
        let refusals = 0;
        return sendAgain(signal, ask, (error) => isPassingRefusal(error) && ++refusals < mostRefusals);
      });
      const after = await readOwnRun(signal);
      assertPosition(after);
      ensure(isUnmoved(before, after), 'VERSION_CONFLICT');
      signal.throwIfAborted();
      return receipt;
    } finally {
      start.dispose();
    }
  }

  /** A second request is refused, not joined: the two would ask for different positions of the run. */
  async function alone<Result>(operation: () => Promise<Result>): Promise<Result> {
    ensure(!isBusy, 'VERSION_CONFLICT');
    isBusy = true;
    try {
      return await operation();
    } finally {
      isBusy = false;
    }
  }

  return {
    current: () => token.probeId,

    async ensureFresh(callSignal) {
      const signal = joinSignals(control.signal, callSignal);
      signal.throwIfAborted();
      if (token.expiresAt - serviceNow() > marginMs) return token.probeId;
      return alone(async () => {
        const assertPosition = ({ status }: DiscoveryRunSummary) =>
          ensure(status === 'EXPLORING' || status === 'FINALIZING', 'VERSION_CONFLICT');
        const receipt = await probe(signal, assertPosition, isAtSamePosition);
        ensure(receipt.expiresAt - serviceNow() > marginMs, 'VERSION_CONFLICT');
        token = receipt;
        return receipt.probeId;
      });
    },

    resume: (given, callSignal) =>
      alone(() =>
        withCodes('ACTION_UNKNOWN', async () => {
          const signal = joinSignals(control.signal, callSignal);
          signal.throwIfAborted();
          const answer = parseOrFail(InteractionResolution, given);
          ensure(isCurrentAnswer(answer) && (!lastAnswer || isLater(answer, lastAnswer)), 'VERSION_CONFLICT');
          lastAnswer = answer;
          try {
            token = await probe(
              signal,
              (run) => ensure(standsAfter(run, answer), 'VERSION_CONFLICT'),
              (before, after) => isSameRecord(before.interaction, after.interaction),
            );
          } catch (error) {
            // The last token may still do, and whoever needs another one asks again.
            if (!isPassingRefusal(error)) throw error;
          }
        }),
      ),
  };
}

/** A token tells its own end; one that doesn't counts as over. */
function readExpiry(probeId: string): number {
  try {
    const [head = ''] = probeId.split('.');
    const { expiresAt } = JSON.parse(Buffer.from(head, 'base64url').toString());
    return Number.isSafeInteger(expiresAt) ? expiresAt : 0;
  } catch {
    return 0;
  }
}

const isAtSamePosition = (before: DiscoveryRunSummary, after: DiscoveryRunSummary) =>
  isSameFence(fenceOfRun(before), fenceOfRun(after)) && before.status === after.status;

const isCurrentAnswer = (answer: InteractionResolution) =>
  answer.outcome === 'ANSWERED' &&
  answer.status !== 'CANCEL_REQUESTED' &&
  answer.currentStatus === answer.status &&
  answer.currentRunVersion === answer.acceptedRunVersion &&
  answer.currentExecutionEpoch === answer.executionEpoch;

const isLater = (answer: InteractionResolution, last: InteractionResolution) =>
  answer.acceptedRunVersion > last.acceptedRunVersion &&
  answer.executionEpoch > last.executionEpoch &&
  answer.interaction.interactionRef !== last.interaction.interactionRef;

function standsAfter(run: DiscoveryRunSummary, { interaction, ...answer }: InteractionResolution): boolean {
  const asked = run.interaction;
  return (
    run.status === answer.status &&
    run.version === answer.acceptedRunVersion &&
    run.executionEpoch === answer.executionEpoch &&
    asked?.status === 'ANSWERED' &&
    asked.interactionRef === interaction.interactionRef &&
    asked.version === interaction.version &&
    asked.executionEpoch === interaction.executionEpoch &&
    asked.deadlineAt === interaction.deadlineAt
  );
}
