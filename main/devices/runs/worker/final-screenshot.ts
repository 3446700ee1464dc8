import { createHash, randomUUID } from 'node:crypto';
import { ARTIFACT_KINDS } from '../../../../shared/contracts/mobile-runs/artifacts.ts';
import { reencodePng } from '../../capture/canonical-png.ts';
import type { QueuedScreenshot } from '../artifacts/queued-screenshot.ts';
import type { LocalAttempt } from '../outbox/attempts.ts';

/** Prepares the picture of the screen that a run ended on for its way to the server. */
export async function describeFinalScreenshot(
  { runId, attemptId, projectId, fencingToken }: LocalAttempt,
  picture: Buffer,
): Promise<QueuedScreenshot> {
  const bytes = await reencodePng(picture);
  return {
    runId,
    bytes,
    request: {
      projectId,
      attemptId,
      kind: 'SCREENSHOT',
      fencingToken,
      filename: 'execution-final.png',
      mimeType: ARTIFACT_KINDS.SCREENSHOT.mimeType,
      fileSizeBytes: bytes.length,
      checksumSha256: createHash('sha256').update(bytes).digest('base64'),
      idempotencyKey: randomUUID(),
    },
  };
}
