import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { AssetPlanMode } from '../../../shared/contracts/discovery/assets/asset-plan.ts';
import { boundedText, isTrimmed, Language, Uuid } from '../../../shared/contracts/primitives.ts';
import { rule } from '../../../shared/contracts/record-rule.ts';
import type { SecureJsonStore } from '../../core/storage/secure-json-store.ts';
import { DiscoveryScope } from '../run/discovery-scope.ts';
import { ensure, isSameRecord, parseOrFail } from '../run/ensure.ts';
import { JournalFile } from './journal-file.ts';

/** How the results of a run are to be made. */
export const AssetIntentSelection = z.strictObject({
  mode: AssetPlanMode,
  locale: Language,
  selectedModel: boundedText(200).refine(isTrimmed),
  /** Where the model fails, the screens alone become designs. */
  screensOnlyOnFailure: z.boolean(),
});
export type AssetIntentSelection = z.infer<typeof AssetIntentSelection>;

/** The names of the two commands that a service must recognise when they come again. */
export const assetCommandRefs = { planCommandRef: Uuid, finishCommandRef: Uuid };

const AssetIntentRecord = z.strictObject({
  version: z.literal(1),
  scope: DiscoveryScope,
  selection: AssetIntentSelection,
  ...assetCommandRefs,
});
export type AssetIntentRecord = z.infer<typeof AssetIntentRecord>;

/** Commits a run to the way in which its results will be made, before it begins. */
export class AssetIntentJournal {
  readonly scope: DiscoveryScope;
  readonly #file: JournalFile<AssetIntentRecord>;

  constructor(scope: DiscoveryScope, store: SecureJsonStore) {
    this.scope = scope;
    const isOwn = (record: AssetIntentRecord) => isSameRecord(record.scope, scope);
    this.#file = new JournalFile(store, AssetIntentRecord.check(rule(isOwn)));
  }

  snapshot(): AssetIntentRecord | null {
    return this.#file.read();
  }

  prepare(given: AssetIntentSelection): AssetIntentRecord {
    const selection = parseOrFail(AssetIntentSelection, given);
    const known = this.snapshot();
    if (known) {
      ensure(isSameRecord(known.selection, selection), 'VERSION_CONFLICT');
      return known;
    }
    const record: AssetIntentRecord = {
      version: 1,
      scope: this.scope,
      selection,
      planCommandRef: randomUUID(),
      finishCommandRef: randomUUID(),
    };
    this.#file.save(null, record);
    return record;
  }
}
