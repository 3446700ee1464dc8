import type { LocalDataCleanup, UpdateStatus } from '../../../shared/contracts/update-status.ts';

/** Finds, fetches and installs new versions. */
export type UpdateManager = {
  onDownloaded: (() => void) | undefined;
  onInstallError: (() => void) | undefined;
  getStatus(): UpdateStatus;
  checkForUpdates(): Promise<UpdateStatus>;
  downloadUpdate(): Promise<UpdateStatus>;
  /** Whether an installation has started; it ends the application by itself. */
  installUpdate(): boolean;
  deferInstallation(): void;
  cleanLocalCacheAndSession(): Promise<LocalDataCleanup>;
};
