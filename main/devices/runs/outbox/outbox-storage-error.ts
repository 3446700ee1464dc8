/** SQLite's codes for a file that is busy, locked or read-only, a disk that fails or is full, and too little memory. */
const passingCodes = [5, 6, 7, 8, 10, 13, 14];

/** The outbox could not read or write. What failed is left out: it may quote what is stored. */
export class OutboxStorageError extends Error {
  override readonly name = 'OutboxStorageError';
  /** Whether the same may succeed later, as when the disk was full. */
  readonly mayPass: boolean;

  constructor(cause?: unknown) {
    super('OUTBOX_STORAGE_UNAVAILABLE');
    this.mayPass = cause instanceof OutboxStorageError ? cause.mayPass : isPassing(cause);
  }
}

function isPassing(cause: unknown): boolean {
  if (!(cause instanceof Error)) return false;
  if ('errcode' in cause) return passingCodes.includes(Number(cause.errcode) & 0xff);
  // A failure of the file system itself.
  return 'syscall' in cause;
}
