import type { OutboxRecord } from './outbox-record.ts';

/** Sends one batch; returns whether the server has accepted it. */
export type SendRecords = (records: OutboxRecord[]) => Promise<boolean>;

const recordsAtOnce = 101;

/** Results that wait until the server has them. */
export abstract class ResultOutbox {
  /** Raised to stop every flush that began before. */
  protected generation = 0;
  #lastFlush: Promise<unknown> = Promise.resolve();

  /** Unsent records, by attempt and then by sequence. */
  abstract getPending(attemptId?: string, userId?: string): OutboxRecord[];
  abstract markSent(ids: readonly string[]): void;

  /** Sends what is pending, after every earlier flush; returns how many records the server has accepted. */
  flush(send: SendRecords, attemptId?: string, userId?: string): Promise<number> {
    const { generation } = this;
    const flushed = this.#lastFlush.then(() => this.#replay(send, generation, attemptId, userId));
    this.#lastFlush = flushed.catch(() => {});
    return flushed;
  }

  async #replay(send: SendRecords, generation: number, attemptId?: string, userId?: string): Promise<number> {
    if (this.generation !== generation) return 0;
    const pending = this.getPending(attemptId, userId);
    let sent = 0;
    while (sent < pending.length) {
      const batch = pending.slice(sent, sent + recordsAtOnce);
      const ids = batch.map(({ id }) => id);
      const isAccepted = await send(batch);
      if (!isAccepted || this.generation !== generation) break;
      this.markSent(ids);
      sent += batch.length;
    }
    return sent;
  }
}
