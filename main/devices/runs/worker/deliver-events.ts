import { z } from 'zod';
import type { OutboxRecord } from '../outbox/outbox-record.ts';
import type { SqliteResultOutbox } from '../outbox/sqlite-result-outbox.ts';
import type { AgentClient } from './agent-client.ts';

export type EventTransfer = { attemptId: string; pendingEvents: number };

type Options = {
  outbox: SqliteResultOutbox;
  client: AgentClient;
  /** Called with the number of events that are being sent, and with 0 when none are any more. */
  onTransfer: (transfer: EventTransfer) => void;
  /** Called when the server will never take an attempt's events. */
  onRefusal: (attemptId: string) => void;
};

const EventsReceipt = z.object({ acceptedEvents: z.int().min(0) });

/** Sends what the outbox holds of an attempt. */
export async function deliverEvents(
  { outbox, client, onTransfer, onRefusal }: Options,
  attemptId: string,
): Promise<void> {
  let isRefused = false;
  await outbox.flush(async (records) => {
    onTransfer({ attemptId, pendingEvents: records.length });
    const path = `attempts/${encodeURIComponent(attemptId)}/events`;
    const reply = await client.post(path, describeBatch(records));
    onTransfer({ attemptId, pendingEvents: 0 });
    // A refused agent says nothing about the events.
    isRefused = reply.outcome === 'refused' && !client.refusal;
    // The server may have known some of them already.
    const { data: receipt } = EventsReceipt.safeParse(reply.outcome === 'answered' && reply.data);
    return receipt !== undefined && receipt.acceptedEvents <= records.length;
  }, attemptId);
  if (!isRefused) return;
  outbox.noteRefusal(attemptId);
  onRefusal(attemptId);
}

function describeBatch(records: readonly OutboxRecord[]) {
  const final = records.find(({ isFinal }) => isFinal);
  const { finalVerdict, errorMessage, deviceUnavailableAfterCleanup } = final ?? {};
  return {
    fencingToken: records[0]?.fencingToken,
    events: records.map(({ event }) => event),
    isFinal: final !== undefined,
    sessionCleanupConfirmed: final?.sessionCleanupConfirmed === true,
    finalVerdict,
    errorMessage,
    deviceUnavailableAfterCleanup,
  };
}
