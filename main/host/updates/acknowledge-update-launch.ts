import { writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { readPendingInstall, updatesFolder } from './install-journal.ts';
import { type InstalledApplication, installedBundle } from './installed-application.ts';

type LaunchedApplication = InstalledApplication & { isPackaged: boolean; platform?: NodeJS.Platform };

/** Tells the install script that the new version works; unless it hears so, it goes back to the former one. */
export async function acknowledgeUpdateLaunch(application: LaunchedApplication): Promise<void> {
  const { isPackaged, platform = process.platform, userData, version } = application;
  if (platform !== 'darwin' || !isPackaged) return;
  try {
    const { ack, ...pending } = await readPendingInstall(userData);
    const isThisLaunch = pending.version === version && pending.appPath === installedBundle(application);
    const isAckPath = dirname(ack) === updatesFolder(userData) && ack.endsWith('.ack');
    if (isThisLaunch && isAckPath) await writeFile(ack, 'ready', { mode: 0o600 });
  } catch {
    // Mostly there is no installation to acknowledge. A broken one is the script's to undo.
  }
}
