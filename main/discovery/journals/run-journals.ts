/*
 * Opens the three journals of one run together, so that they share one folder and one scope.
 */
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { SecureFolder } from '../../core/storage/secure-json-store.ts';
import type { DiscoveryScope } from '../run/discovery-scope.ts';
import { type DiscoveryActionJournal, openDiscoveryActionJournal } from './action-journal.ts';
import { type AssetPlanJournal, openAssetJournals } from './asset-plan-journal.ts';
import { type NativeSessionJournal, openNativeSessionJournal } from './native-session-journal.ts';

/** What is kept of a run until its clean-up is confirmed. */
export type RunJournals = {
  journal: DiscoveryActionJournal;
  assetJournal: AssetPlanJournal;
  nativeJournal: NativeSessionJournal;
};

/**
 * Only the session journal is bound to more than the scope. The same values have to be given at
 * each opening: a session noted under another `deviceKeySnapshot` fails with STORAGE_FAILED when
 * it is read.
 */
export const openRunJournals = (
  folder: SecureFolder,
  appiumUrl: string,
  scope: DiscoveryScope,
  { deviceKeySnapshot, platform, packageSnapshot }: DiscoverySelection,
): RunJournals => ({
  journal: openDiscoveryActionJournal(folder, scope),
  assetJournal: openAssetJournals(folder, scope),
  nativeJournal: openNativeSessionJournal(folder, scope, {
    appiumUrl,
    deviceKeySnapshot,
    platform,
    packageSnapshot,
  }),
});
