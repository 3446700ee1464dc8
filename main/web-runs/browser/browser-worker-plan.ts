import { z } from 'zod';
import { Sha256Hex, Uuid } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import { MAX_LEASE_SPAN_MS } from '../execution/max-lease-span.ts';
import { OwnedProcessIdentity } from './owned-process-identity.ts';

/** What marks one run's helper processes, and where they leave each other notes. */
export const BrowserWorkerPlan = z
  .strictObject({
    schemaVersion: z.literal(1),
    /** On the worker's command line. */
    nonce: Uuid,
    /** On the browser's command line. */
    browserNonce: Uuid,
    /** Seals the notes; it never stands in one. */
    receiptKey: Sha256Hex,
    directory: z
      .string()
      .max(4096)
      .regex(/^(?:\/|[A-Za-z]:[\\/]|\\\\)(?:.*[\\/])?vostrel-web-browser-[^\\/]+$/),
    process: OwnedProcessIdentity.nullable(),
    launchAllowed: z.boolean(),
    /** The browser starts behind the gate, wherever that can stand. */
    execGate: z.boolean().default(false),
  })
  .check(
    rule(
      ({ nonce, browserNonce, process, launchAllowed }) =>
        nonce !== browserNonce &&
        (process !== null || !launchAllowed) &&
        (process === null || process.nonce === nonce),
      'Invalid native worker ownership',
    ),
  );
export type BrowserWorkerPlan = z.infer<typeof BrowserWorkerPlan>;

/** For how long a run may go on without asking again, and why it ends then. */
export const AuthorityBudget = z.strictObject({
  remainingMs: z.int().min(0).max(MAX_LEASE_SPAN_MS),
  reason: z.enum(['RUN_TIMEOUT', 'EXECUTION_LEASE_EXPIRED']),
});
export type AuthorityBudget = z.infer<typeof AuthorityBudget>;
