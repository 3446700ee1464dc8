import { z } from 'zod';
import { IosSessionFailureCode } from '../devices/ios-session-failure.ts';
import { boundedText } from '../primitives.ts';

export const StepVerdict = z.enum(['PASSED', 'FAILED', 'BLOCKED', 'ERROR', 'SKIPPED']);
export type StepVerdict = z.infer<typeof StepVerdict>;

export const StepErrorCode = z.enum([
  'PRECONDITION_FAILED',
  'DEVICE_UNAUTHORIZED',
  'DEVICE_DISCONNECTED',
  'ELEMENT_NOT_FOUND',
  'MULTIPLE_ELEMENTS_MATCHED',
  'ASSERTION_FAILED',
  'COMMAND_TIMEOUT',
  'EXECUTION_CANCELLED',
  'APP_CRASHED',
  'UNKNOWN_ERROR',
  ...IosSessionFailureCode.options,
]);
export type StepErrorCode = z.infer<typeof StepErrorCode>;

/** The action of the event that ends an attempt, after the events of its steps. */
export const endOfAttempt = 'completeExecution';

/** What came of one step of a mobile run. */
export const StepEvent = z.object({
  eventId: z.string().min(1),
  attemptId: z.string().min(1),
  stepId: z.string().min(1),
  /** The event's place within the attempt. */
  sequence: z.int().min(0),
  action: z.string(),
  verdict: StepVerdict,
  expected: z.unknown().optional(),
  actual: z.unknown().optional(),
  errorCode: StepErrorCode.optional(),
  errorMessage: z.string().optional(),
  durationMs: z.number().min(0),
  screenshotObjectKey: boundedText(512).optional(),
  /** Milliseconds since the epoch. */
  timestamp: z.number(),
});
export type StepEvent = z.infer<typeof StepEvent>;
