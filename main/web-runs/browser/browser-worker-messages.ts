import { z } from 'zod';
import { Uuid } from '../../../shared/contracts/primitives.ts';
import { BrowserLaunchRequest } from './browser-launch-request.ts';
import { AuthorityBudget, BrowserWorkerPlan } from './browser-worker-plan.ts';
import { OwnedProcessIdentity } from './owned-process-identity.ts';

/** What the process that guards a browser tells the main process. */
export const WorkerMessage = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('HELLO') }),
  /** The worker knows its plan, and for how long it may go on. */
  z.strictObject({ type: z.literal('REGISTERED') }),
  z.strictObject({ type: z.literal('AUTHORITY_REQUEST'), id: Uuid }),
  z.strictObject({ type: z.literal('AUTHORITY_EXPIRED'), reason: AuthorityBudget.shape.reason }),
  z.strictObject({
    type: z.literal('LAUNCHED'),
    endpoint: z.string().regex(/^ws:\/\/127\.0\.0\.1:\d{1,5}(?:\/\S*)?$/),
    owner: OwnedProcessIdentity,
  }),
  z.strictObject({ type: z.literal('ENDED') }),
  z.strictObject({ type: z.literal('FAILED') }),
]);
export type WorkerMessage = z.infer<typeof WorkerMessage>;

/** What the main process tells the process that guards a browser. */
export const HostMessage = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('INIT'), plan: BrowserWorkerPlan }),
  z.strictObject({ type: z.literal('LAUNCH'), launch: BrowserLaunchRequest }),
  z.strictObject({ type: z.literal('BUDGET'), id: Uuid, budget: AuthorityBudget }),
  z.strictObject({ type: z.literal('CLOSE') }),
]);
export type HostMessage = z.infer<typeof HostMessage>;
