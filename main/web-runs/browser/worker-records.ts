import { z } from 'zod';
import { boundedText, Sha256Hex, Uuid } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import { AuthorityBudget } from './browser-worker-plan.ts';
import { OwnedProcessIdentity } from './owned-process-identity.ts';

/** Tells whose a plan's folder is, before anything else in it is touched. */
export const WorkerIntent = z.strictObject({
  schemaVersion: z.literal(1),
  nonce: Uuid,
  browserNonce: Uuid,
  execGate: z.boolean().default(false),
});

export const ReceiptPhase = z.enum([
  'WAITING',
  'STARTING',
  'EXECUTABLE',
  'PERMITTED',
  'READY',
  'CLOSED',
  'UNKNOWN',
]);
export type ReceiptPhase = z.infer<typeof ReceiptPhase>;
export type EndReason = AuthorityBudget['reason'] | null;

const phasesWithBrowser: readonly ReceiptPhase[] = ['EXECUTABLE', 'PERMITTED', 'READY'];

/** How far a browser's launch got, and which processes must end with the run. */
export const BrowserWorkerReceipt = z
  .strictObject({
    schemaVersion: z.literal(1),
    nonce: Uuid,
    browserNonce: Uuid,
    phase: ReceiptPhase,
    browser: OwnedProcessIdentity.nullable(),
    endReason: AuthorityBudget.shape.reason.nullable().default(null),
  })
  .check(
    rule(
      ({ phase, browser, browserNonce }) =>
        browser === null ? !phasesWithBrowser.includes(phase) : browser.nonce === browserNonce,
      'Invalid worker receipt',
    ),
  );
export type BrowserWorkerReceipt = z.infer<typeof BrowserWorkerReceipt>;

/** What the gate learns of the plan. The key that seals the plan's files never stands in one. */
export const ExecConfig = z.strictObject({
  schemaVersion: z.literal(1),
  plan: z.record(z.string(), z.unknown()),
  executablePath: boundedText(4096),
});

/** The gate asks whether the process that it found may become the browser. */
export const ExecRequest = z.strictObject({
  schemaVersion: z.literal(1),
  id: Uuid,
  browser: OwnedProcessIdentity,
});

export const ExecPermit = z.strictObject({
  schemaVersion: z.literal(1),
  id: Uuid,
  pid: z.int().positive(),
  startedAt: z.string(),
  budget: AuthorityBudget,
});

/** A file is believed only with the mark of somebody who holds the plan's key. */
export const SealedFile = z.strictObject({ payload: z.string().max(500_000), mac: Sha256Hex });
