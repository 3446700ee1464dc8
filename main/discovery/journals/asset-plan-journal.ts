/*
 * Keeps the plan for a run's results and the receipt of its end, so that repeated work uses the
 * same two commands. An intent is reserved first and creates the command references; prepare joins
 * it to the position at which exploring ended and copies those references; recordCompletion adds
 * the receipt. Intent and plan lie in two files, so each step that finds both checks that they
 * carry the same references. Repeating a step with the same input returns or keeps what is stored,
 * and a different input ends in VERSION_CONFLICT.
 */
import { z } from 'zod';
import { AssetFinishReceipt } from '../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import type { SecureFolder, SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { DiscoveryScope, openRunFile } from '../run/discovery-scope.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import {
  AssetIntentJournal,
  type AssetIntentRecord,
  AssetIntentSelection,
  assetCommandRefs,
} from './asset-intent-journal.ts';
import { JournalFile } from './journal-file.ts';

/** What was intended, at the position at which exploring ended. */
export const AssetPlanSelection = z.strictObject({ ...RunFence.shape, ...AssetIntentSelection.shape });
export type AssetPlanSelection = z.infer<typeof AssetPlanSelection>;

/**
 * A receipt has to name this project, run and finish command, and the position from which the plan
 * was made. If the plan was selected at version 8 in epoch 2, a receipt with originalRunVersion 9
 * is refused.
 */
const AssetPlanRecord = z
  .strictObject({
    version: z.literal(1),
    scope: DiscoveryScope,
    selection: AssetPlanSelection,
    ...assetCommandRefs,
    /** Set once the service has finished the run. */
    receipt: AssetFinishReceipt.nullable(),
  })
  .check(
    rule(
      ({ scope, selection, finishCommandRef, receipt }) =>
        receipt === null ||
        (receipt.projectId === scope.projectId &&
          receipt.runId === scope.runId &&
          receipt.commandRef === finishCommandRef &&
          receipt.originalRunVersion === selection.expectedRunVersion &&
          receipt.originalExecutionEpoch === selection.executionEpoch),
    ),
  );
export type AssetPlanRecord = z.infer<typeof AssetPlanRecord>;

/**
 * What a repeated receipt must have in common with the first. Fields outside this list may differ
 * between the two, and the first receipt stays as it is.
 */
const lastingReceiptFields = [
  'planHash',
  'status',
  'acceptedRunVersion',
  'executionEpoch',
  'eventSequence',
  'cleanupEventSequence',
  'completionReason',
  'errorCode',
] as const satisfies (keyof AssetFinishReceipt)[];

/** Makes sure that results are planned and finished once, however often the work is taken up again. */
export class AssetPlanJournal {
  readonly scope: DiscoveryScope;
  readonly #file: JournalFile<AssetPlanRecord>;
  readonly #intents: AssetIntentJournal;

  constructor(scope: DiscoveryScope, store: SecureJsonStore, intents: AssetIntentJournal) {
    // Both journals must be of one run, as the plan takes its command references from the intent.
    ensure(isSameRecord(intents.scope, scope), 'FORBIDDEN');
    this.scope = scope;
    this.#intents = intents;
    const isOwn = (record: AssetPlanRecord) => isSameRecord(record.scope, scope);
    this.#file = new JournalFile(store, AssetPlanRecord.check(rule(isOwn)));
  }

  snapshot(): AssetPlanRecord | null {
    return this.#file.read();
  }

  intentSnapshot(): AssetIntentRecord | null {
    return this.#intents.snapshot();
  }

  /** Commits the run before its session begins; a second intent that differs is refused. */
  reserveIntent(selection: AssetIntentSelection): AssetIntentRecord {
    // With a plan in place, its intent must still be there and carry the same references. The call
    // of prepare then writes nothing; it checks that the plan's selection agrees with the intent.
    const plan = this.snapshot();
    if (plan) {
      ensure(isOfOneRun(plan, this.intentSnapshot()), 'VERSION_CONFLICT');
      this.prepare(plan.selection);
    }
    return this.#intents.prepare(selection);
  }

  /**
   * Returns the stored plan if its selection is the same, and otherwise makes one from the intent.
   * A stored plan is still returned when there is no intent, but a new one can't be made without
   * it.
   */
  prepare(given: AssetPlanSelection): AssetPlanRecord {
    const selection = parseOrFail(AssetPlanSelection, given);
    const plan = this.snapshot();
    const intent = this.intentSnapshot();
    if (intent) {
      // An intent knows no run position, so the two position fields are left out before comparing.
      // With them the records would never be equal.
      const { expectedRunVersion: _version, executionEpoch: _epoch, ...intended } = selection;
      ensure(isSameRecord(intended, intent.selection), 'VERSION_CONFLICT');
      ensure(!plan || isOfOneRun(plan, intent), 'VERSION_CONFLICT');
    }
    if (plan) {
      ensure(isSameRecord(plan.selection, selection), 'VERSION_CONFLICT');
      return plan;
    }
    ensure(intent !== null, 'ACTION_UNKNOWN');
    // Taken over and not drawn anew, so that the plan goes out under the references that were
    // stored before the run began.
    const { planCommandRef, finishCommandRef } = intent;
    const record: AssetPlanRecord = {
      version: 1,
      scope: this.scope,
      selection,
      planCommandRef,
      finishCommandRef,
      receipt: null,
    };
    this.#file.save(null, record);
    return record;
  }

  /** Keeps the first receipt; one that comes again has to tell the same end. */
  recordCompletion(given: AssetFinishReceipt): void {
    // A receipt of the wrong form gives PROTOCOL_UNSUPPORTED. One of the right form that belongs
    // to another run, command or position fails below with VERSION_CONFLICT, also when a receipt
    // is already known.
    const receipt = parseOrFail(AssetFinishReceipt, given, 'PROTOCOL_UNSUPPORTED');
    const record = this.snapshot();
    ensure(record !== null, 'VERSION_CONFLICT');
    const next = parseOrFail(AssetPlanRecord, { ...record, receipt }, 'VERSION_CONFLICT');
    const known = record.receipt;
    if (known) {
      ensure(
        lastingReceiptFields.every((field) => known[field] === receipt[field]),
        'VERSION_CONFLICT',
      );
    } else {
      this.#file.save(record, next);
    }
  }
}

/**
 * Without an intent the first comparison is false, so a plan alone doesn't count as matching.
 */
const isOfOneRun = (plan: AssetPlanRecord, intent: AssetIntentRecord | null) =>
  intent?.planCommandRef === plan.planCommandRef && intent.finishCommandRef === plan.finishCommandRef;

/**
 * The scope is checked before the file names are made from it, and both journals share the one
 * frozen scope.
 */
export function openAssetJournals(folder: SecureFolder, given: DiscoveryScope): AssetPlanJournal {
  const scope = Object.freeze(DiscoveryScope.parse(given));
  const intents = new AssetIntentJournal(scope, openRunFile(folder, 'asset-intent', scope));
  return new AssetPlanJournal(scope, openRunFile(folder, 'assets', scope), intents);
}
