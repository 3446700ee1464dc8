/** The outbox could not read or write. What failed is left out: it may quote what is stored. */
export class OutboxStorageError extends Error {
  override readonly name = 'OutboxStorageError';

  constructor() {
    super('OUTBOX_STORAGE_UNAVAILABLE');
  }
}
