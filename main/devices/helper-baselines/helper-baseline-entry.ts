import { z } from 'zod';
import { ANDROID_HELPER_PACKAGES } from '../../../shared/contracts/devices/android-helpers.ts';
import { IosSigningScope } from '../../../shared/contracts/devices/ios-signing.ts';
import { isDistinct, rule } from '../../../shared/contracts/record-rule.ts';
import {
  findHelper,
  type HelperPackage,
  HelperSnapshot,
  isSameDevice,
  isSingleUser,
} from '../android/helper-snapshot.ts';
import { judgeHelperApp, judgeHelperChanges } from '../android/judge-helper-changes.ts';

/** The account in whose name a device was automated. */
export const HelperScope = IosSigningScope;
export type HelperScope = z.infer<typeof HelperScope>;

const ManualReason = z.enum(['driver_policy', 'device_profile', 'device_identity']);
type ManualReason = z.infer<typeof ManualReason>;

/** What is known of the helper apps on one device since the first session of an account. */
export const HelperBaselineEntry = z
  .strictObject({
    scope: HelperScope,
    /** Taken before the first session, and never replaced. */
    baseline: HelperSnapshot,
    /** Taken after the latest session. */
    observed: HelperSnapshot.nullable(),
    /** Whether a clean-up has taken back since what the latest session had left. */
    cleanedUp: z.boolean().default(false),
    /** Whether a clean-up may change the device. Once false, it stays false. */
    restorable: z.boolean(),
    /** Why a clean-up may not change the device. */
    manualReason: ManualReason.nullable(),
    /** Helper apps that somebody else installed. */
    preserved: z
      .array(z.enum(ANDROID_HELPER_PACKAGES))
      .max(ANDROID_HELPER_PACKAGES.length)
      .refine(isDistinct),
  })
  .check(
    rule(
      ({ manualReason, restorable }) => restorable === (manualReason === null),
      'Restoration policy mismatch',
    ),
    rule(
      ({ baseline, observed }) => observed === null || isSameDevice(observed, baseline),
      'Observation binding mismatch',
    ),
  );
export type HelperBaselineEntry = z.infer<typeof HelperBaselineEntry>;

/** The entry for an account that has not automated the device before. */
export function beginEntry(
  scope: HelperScope,
  baseline: HelperSnapshot,
  isDriverAudited: boolean,
): HelperBaselineEntry {
  const manualReason = hindrance(baseline, isDriverAudited);
  const restorable = manualReason === null;
  return { scope, baseline, observed: null, cleanedUp: false, restorable, manualReason, preserved: [] };
}

/** Updates the entry before each later session. */
export function recheckEntry(
  entry: HelperBaselineEntry,
  snapshot: HelperSnapshot,
  isDriverAudited: boolean,
): HelperBaselineEntry {
  const preserved = ANDROID_HELPER_PACKAGES.filter(
    (name) => entry.preserved.includes(name) || isFromSomebodyElse(entry, snapshot, name),
  );
  const manualReason = isSameDevice(snapshot, entry.baseline)
    ? (entry.manualReason ?? hindrance(snapshot, isDriverAudited))
    : 'device_identity';
  return { ...entry, cleanedUp: false, preserved, manualReason, restorable: manualReason === null };
}

/** Updates the entry after each session. */
export function observeEntry(entry: HelperBaselineEntry, snapshot: HelperSnapshot): HelperBaselineEntry {
  if (!isSameDevice(snapshot, entry.baseline))
    return { ...entry, restorable: false, manualReason: 'device_identity' };
  const manualReason = isSingleUser(snapshot) ? entry.manualReason : 'device_profile';
  return { ...entry, observed: snapshot, manualReason, restorable: manualReason === null };
}

/** What the latest session left, without the apps that are not its own. */
export function ownTraces({ observed, preserved }: HelperBaselineEntry): HelperSnapshot | undefined {
  if (!observed) return undefined;
  const helpers = observed.inventory.helpers.map((helper) =>
    preserved.includes(helper.packageName)
      ? { ...helper, installed: false, versionName: null, versionCode: null }
      : helper,
  );
  return { ...observed, inventory: { ...observed.inventory, helpers } };
}

/**
 * Whether a clean-up would find something that our sessions have left. Global settings don't count: their driver takes
 * them back itself at the end of each session.
 */
export function hasTraces(entry: HelperBaselineEntry): boolean {
  const { baseline, cleanedUp, manualReason } = entry;
  const observed = ownTraces(entry);
  if (cleanedUp || manualReason || !observed) return false;
  const current = { ...observed, settings: baseline.settings };
  const states = { baseline, observed, current };
  return [
    ...Array.from(judgeHelperChanges(states), ([, judgement]) => judgement),
    ...ANDROID_HELPER_PACKAGES.map((name) => judgeHelperApp(name, states)),
  ].some((judgement) => typeof judgement === 'object');
}

function hindrance(snapshot: HelperSnapshot, isDriverAudited: boolean): ManualReason | null {
  if (!isSingleUser(snapshot)) return 'device_profile';
  return isDriverAudited ? null : 'driver_policy';
}

/** Whether somebody else has installed the app, or changed it, since the latest session. */
function isFromSomebodyElse(
  { baseline, observed }: HelperBaselineEntry,
  snapshot: HelperSnapshot,
  name: HelperPackage,
): boolean {
  const now = findHelper(snapshot, name);
  const left = observed && findHelper(observed, name);
  if (findHelper(baseline, name)?.installed || !now?.installed) return false;
  return !left?.installed || left.versionCode !== now.versionCode || left.versionName !== now.versionName;
}
