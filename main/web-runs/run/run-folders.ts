import { removeBrowserProfile } from '../browser/browser-profile.ts';
import { removeAbandonedPlans } from '../browser/reclaim-browser-worker.ts';

/** Where runs keep files on this computer, apart from the journal. */
export type RunFolders = { browserWorkerDirectory: string; browserProfileDirectory: string };

/** Nothing of any run may be left running. */
export async function removeRunFiles(folders: RunFolders): Promise<void> {
  await removeAbandonedPlans(folders.browserWorkerDirectory);
  await removeBrowserProfile(folders.browserProfileDirectory);
}
