import { ArtifactUploadError } from '../../../../shared/contracts/mobile-runs/artifact-upload-error.ts';
import type { FinalScreenshotUploadRequest } from '../../../../shared/contracts/mobile-runs/artifacts.ts';

/** The last screen of a run, on its way to the server. */
export type QueuedScreenshot = { runId: string; request: FinalScreenshotUploadRequest; bytes: Buffer };

/** A screenshot that is being uploaded. Its lease ends by itself, should the application be killed meanwhile. */
export type ClaimedArtifact = QueuedScreenshot & { captureId: string; leaseToken: string; createdAt: number };

export function refuseScreenshot(): never {
  throw new ArtifactUploadError('STORAGE_UNAVAILABLE');
}
