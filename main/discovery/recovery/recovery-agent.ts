import type { ConsentPurpose } from '../../../shared/contracts/devices/automation-consent.ts';
import type { DiscoveryRunSummary } from '../../../shared/contracts/discovery/discovery-run.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { isSameAccount, sameIdentity } from '../../core/session/local-identity.ts';
import { type OpenRunRecord, scopeOf } from '../journals/owner-record.ts';
import type { RunJournals } from '../journals/run-journals.ts';
import { ensure, isSameRecord, withCodes } from '../run/ensure.ts';
import type { AgentLender } from '../run/run-hooks.ts';
import type { RunCaller } from '../service/post-to-run.ts';
import type { DiscoveryStart } from '../service/start-client.ts';
import { consentTarget, type EngineParts } from '../start/engine-parts.ts';

/** The owner of a left run, signed in again, with the agent that drove it. */
export type RecoveryAgent = {
  parts: EngineParts;
  record: OpenRunRecord;
  journals: RunJournals;
  start: DiscoveryStart;
  caller: RunCaller;
  /** Lends out the execution that the recovery itself holds, as there is only one at a time. */
  agentLender: AgentLender;
  signal: AbortSignal;
};

/**
 * Works on a left run for its owner, with the agent that drove it. A failure without a code means that the run's state
 * stays unknown.
 */
export function withRecoveryAgent<Result>(
  parts: EngineParts,
  record: OpenRunRecord,
  callSignal: AbortSignal,
  recover: (agent: RecoveryAgent) => Promise<Result>,
): Promise<Result> {
  const { owner, selection } = record;
  return withCodes('ACTION_UNKNOWN', async () => {
    const start = parts.userAccess.createDiscoveryUserStart(selection.projectId, callSignal);
    const ownSignal = joinSignals(callSignal, start.signal);
    try {
      ensure(isSameAccount(start.identity, owner), 'FORBIDDEN');
      return await parts.agentLender.withExecutionCredential((credential, executionSignal) => {
        assertAgentOf(record, credential);
        const signal = joinSignals(ownSignal, executionSignal);
        signal.throwIfAborted();
        return recover({
          parts,
          record,
          journals: parts.openJournals(scopeOf(record), selection),
          start,
          caller: { credential, runId: record.runId, transport: parts.runtime.transport },
          agentLender: { withExecutionCredential: (task) => task(credential, signal) },
          signal,
        });
      });
    } finally {
      start.dispose();
    }
  });
}

export function assertAgentOf({ owner, selection }: OpenRunRecord, credential: ExecutionCredential): void {
  const isAgentOfRun =
    isSameAccount(credential, owner) &&
    credential.agentId === selection.agentId &&
    credential.projectIds.includes(selection.projectId);
  ensure(isAgentOfRun, 'FORBIDDEN');
}

/** The run as the service has it now. Anything but the journaled one is refused. */
export async function lookUpRun({
  record,
  start,
  signal,
}: Pick<RecoveryAgent, 'record' | 'start' | 'signal'>): Promise<DiscoveryRunSummary> {
  const { selection, startKey, runId } = record;
  const reply = await start.lookup({ idempotencyKey: startKey }, signal);
  const isOwn = reply.found && reply.run.runId === runId && isSameRecord(reply.selection, selection);
  ensure(isOwn, 'VERSION_CONFLICT');
  return reply.run;
}

/** Asks the user; the ticket is good for a moment. */
export const askConsent = (
  { parts, record }: Pick<RecoveryAgent, 'parts' | 'record'>,
  purpose: ConsentPurpose,
  language: Language,
): Promise<string> => parts.consentService.request({ ...consentTarget(record.selection), purpose, language });

export async function consumeConsent(
  { parts, record }: Pick<RecoveryAgent, 'parts' | 'record'>,
  purpose: ConsentPurpose,
  ticket: string,
): Promise<void> {
  const consent = await parts.consentService.consume(ticket, { ...consentTarget(record.selection), purpose });
  ensure(sameIdentity(record.owner, consent), 'FORBIDDEN');
}
