import type { LocalData } from './clean-local-data.ts';
import { MacReleaseInstaller } from './mac-release-installer.ts';
import { macUpdates } from './update-facility.ts';
import { UpdateManager } from './update-manager.ts';

/** The main process of version 1.0.0, which takes every step of an update until it ends or is killed. */
const { configuration, ...options } = JSON.parse(process.argv[2] ?? '');
const installer = new MacReleaseInstaller({
  ...options,
  readPackageDescription: () => ({ vostrelUpdate: configuration }),
  quit: () => process.exit(),
});
const manager = new UpdateManager({
  ...({} as LocalData),
  currentVersion: options.version,
  isPackaged: true,
  connectUpdates: macUpdates(installer),
});
manager.onDownloaded = () => manager.installUpdate();
await manager.checkForUpdates();
console.log(await manager.downloadUpdate());
