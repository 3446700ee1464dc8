import type { PlatformUpdater } from '../updates/update-facility.ts';

/** Loaded at the first look for a new version, as it would slow every start down. */
export async function loadPlatformUpdater(): Promise<PlatformUpdater> {
  const { default: updater } = await import('electron-updater');
  return updater.autoUpdater;
}
