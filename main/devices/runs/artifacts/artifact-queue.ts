import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import type { FinalScreenshotUploadRequest } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import type { OsCipher } from '../../../host/storage/os-cipher.ts';
import type { OutboxDatabase } from '../outbox/outbox-database.ts';
import type { OutboxIdentity } from '../outbox/outbox-identity.ts';

export type QueuedScreenshot = { runId: string; request: FinalScreenshotUploadRequest; bytes: Buffer };

/** The encrypted screenshots of an outbox that wait for their upload. */
export class ArtifactQueue {
  readonly #database: OutboxDatabase;
  readonly #cipher: OsCipher | undefined;

  constructor(database: OutboxDatabase, _identity: OutboxIdentity, cipher?: OsCipher) {
    this.#database = database;
    this.#cipher = cipher;
  }

  canCapture(): boolean {
    return this.#database.isOpen && this.#cipher?.available() === true;
  }

  async enqueue(_screenshot: QueuedScreenshot): Promise<void> {
    throw new ArtifactUploadError('STORAGE_UNAVAILABLE');
  }

  resumeRetryable(): void {}

  counts(): { pending: number; blocked: number } {
    return { pending: 0, blocked: 0 };
  }
}
