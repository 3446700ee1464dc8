import { z } from 'zod';
import { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import { redactStepEvent, redactValue } from '../../../../shared/contracts/redact-value.ts';

const Moment = z.number().min(0);

/** One step's event, or the final record of an attempt, on its way to the server. */
export const OutboxRecord = z.strictObject({
  id: z.string().min(1),
  attemptId: z.string().min(1),
  sequence: z.int().min(0),
  event: StepEvent,
  fencingToken: z.int().positive(),
  userId: z.string().optional(),
  projectId: z.string().optional(),
  isFinal: z.boolean().optional(),
  /** On the final record: whether the device is known to be free again. */
  sessionCleanupConfirmed: z.boolean().optional(),
  deviceUnavailableAfterCleanup: z.boolean().optional(),
  finalVerdict: z.string().optional(),
  errorMessage: z.string().optional(),
  /** Milliseconds since the epoch. */
  createdAt: Moment,
  /** When the server accepted an earlier form of the record. */
  sentAt: Moment.optional(),
});
export type OutboxRecord = z.infer<typeof OutboxRecord>;

/** Masks every text of a record that may quote what was on the screen. */
export function redactOutboxRecord({ errorMessage, ...record }: OutboxRecord): OutboxRecord {
  const masked = redactValue(errorMessage);
  return {
    ...record,
    event: redactStepEvent(record.event),
    ...(typeof masked === 'string' && { errorMessage: masked }),
  };
}
