import { existsSync, readFileSync } from 'node:fs';
import { z } from 'zod';
import { ScopeId } from '../../../../shared/contracts/primitives.ts';
import { unlinkDurably, writeFileDurably } from '../../../core/storage/durable-file.ts';

const NotedClaim = z.strictObject({
  attemptId: ScopeId,
  runId: ScopeId,
  projectId: ScopeId,
  fencingToken: z.int().positive(),
  /** How many steps the run has; its final record comes behind them. */
  steps: z.int().min(0),
});
export type NotedClaim = z.infer<typeof NotedClaim>;

/**
 * Names the run that a device was given last, beside its outbox. If that is lost, this is all that can free the device:
 * the service gives it no other run until it hears of the end of this one. Without the note all goes on as usual.
 */
export class ClaimNote {
  readonly #path: string;

  constructor(outboxPath: string) {
    this.#path = claimNoteOf(outboxPath);
  }

  read(): NotedClaim | undefined {
    try {
      return NotedClaim.parse(JSON.parse(readFileSync(this.#path, 'utf8')));
    } catch {
      return undefined;
    }
  }

  write({ attemptId, runId, projectId, fencingToken, steps }: NotedClaim): void {
    const claim: NotedClaim = { attemptId, runId, projectId, fencingToken, steps };
    try {
      writeFileDurably(this.#path, Buffer.from(JSON.stringify(claim)));
    } catch {
      // The outbox has the run as well.
    }
  }

  remove(): void {
    try {
      if (existsSync(this.#path)) unlinkDurably(this.#path);
    } catch {
      // The service takes the end of a run twice.
    }
  }
}

export const claimNoteOf = (outboxPath: string) => `${outboxPath}.claim`;
