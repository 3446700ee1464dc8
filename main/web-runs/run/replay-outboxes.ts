/*
 * Delivers events that closed runs still owe the service. The outboxes that match the credential's
 * account, agent and projects are taken one after another; each gets its own control, is checked
 * against the present login and is sent in batches until the journal no longer lists it. The
 * journal is the only record of progress, so an interrupted replay goes on from the last
 * acknowledgement.
 */
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { ExecutionCredential } from '../../core/agent/agent-credential.ts';
import { joinSignals } from '../../core/cancellation/cancellation.ts';
import { isSameAccount } from '../../core/session/local-identity.ts';
import { lastSequence } from '../journal/event-delivery.ts';
import type { WebRunJournal } from '../journal/web-run-journal.ts';
import type { WebRunOutbox } from '../journal/web-run-journal-file.ts';
import type { BindUser, WebRunUserControl } from './web-run-user-control.ts';

export const MOST_EVENTS_AT_ONCE = 100;

type Delivery = { journal: WebRunJournal; bindUser: BindUser };

/**
 * Brings the events of closed runs to the service, under the login and the agent that they belong to. One run that it
 * refuses keeps back no other; what went wrong first is told at the end.
 */
export async function replayOutboxes(
  delivery: Delivery,
  credential: ExecutionCredential,
  signal: AbortSignal,
): Promise<{ hasDelivered: boolean }> {
  let hasDelivered = false;
  const failures: unknown[] = [];
  for (const outbox of delivery.journal.outboxes().filter((candidate) => isOwn(candidate, credential))) {
    signal.throwIfAborted();
    try {
      // False means that the outbox belongs to another login, which is neither a delivery nor a
      // failure.
      if (await replayOutbox(delivery, outbox, credential, signal)) hasDelivered = true;
    } catch (error) {
      // An abort ends the whole replay and must not be counted as the failure of one run.
      signal.throwIfAborted();
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
  return { hasDelivered };
}

/** Answers whether the run belongs to the present login, as no other may deliver it. */
async function replayOutbox(
  { journal, bindUser }: Delivery,
  outbox: WebRunOutbox,
  credential: ExecutionCredential,
  signal: AbortSignal,
): Promise<boolean> {
  const { projectId, serverUrl, localTargetId, executionToken } = outbox;
  const target = journal.identity(serverUrl);
  accept(target.localTargetId === localTargetId);
  const speaker = {
    projectId,
    credential,
    targetProof: target.targetProof,
    executionToken: () => executionToken,
  };
  const control = bindUser(speaker, signal);
  try {
    // The session is known only once a control is bound, so this cannot be part of the earlier
    // filter.
    if (!isSameLogin(outbox, control)) return false;
    await deliver(outbox.id, journal, control, joinSignals(signal, control.signal));
    return true;
  } finally {
    control.dispose();
  }
}

const isOwn = (outbox: WebRunOutbox, credential: ExecutionCredential) =>
  isSameAccount(outbox, credential) &&
  outbox.binding?.agentId === credential.agentId &&
  credential.projectIds.includes(outbox.projectId);

const isSameLogin = (outbox: WebRunOutbox, { identity, recoveryIdentity }: WebRunUserControl) =>
  isSameAccount(outbox, identity) && outbox.binding?.sessionBinding === recoveryIdentity.sessionBinding;

async function deliver(
  id: string,
  journal: WebRunJournal,
  control: WebRunUserControl,
  signal: AbortSignal,
): Promise<void> {
  // The outbox is read again in each round, because an acknowledgement changes what is pending.
  // With 250 events the batches are 100, 100 and 50.
  for (;;) {
    signal.throwIfAborted();
    const outbox = journal.outboxes().find((candidate) => candidate.id === id);
    if (!outbox) return;
    const events = outbox.pendingEvents.slice(0, MOST_EVENTS_AT_ONCE);
    const reply = await control.replayEvents(outbox.runId, events);
    signal.throwIfAborted();
    const { runId, acknowledgedClientSequence: sequence } = reply;
    accept(runId === outbox.runId);
    // With 40 acknowledged and 100 sent, the reply must be at least 140 and at most the outbox's
    // last sequence. Less would repeat the batch, more would drop events that were never sent.
    accept(sequence >= outbox.acknowledgedSequence + events.length && sequence <= lastSequence(outbox));
    journal.acknowledgeOutbox(id, sequence);
  }
}

function accept(holds: boolean): asserts holds {
  if (!holds) throw new LocalWebBoundaryError('INPUT_INVALID');
}
