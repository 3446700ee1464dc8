import type { MacReleaseInstaller } from './mac-release-installer.ts';

/** What a facility tells of its work; a step that fails rejects, or is reported as failed. */
type UpdateReports = {
  /** `isManual`: it can't be installed from here, so the user has to do it. */
  available(version: string, isManual?: boolean): void;
  upToDate(): void;
  progress(percent: number, transferred: number, total: number): void;
  downloaded(): void;
  failed(): void;
};

/** One platform's way to find, fetch and install new versions. */
export type UpdateFacility = {
  check(): Promise<unknown>;
  download(): Promise<unknown>;
  /** Ends the application by itself. */
  install(): void | Promise<void>;
};

export type ConnectUpdateFacility = (reports: UpdateReports) => UpdateFacility | Promise<UpdateFacility>;

/** macOS: our own signed releases. */
export function macUpdates(installer: MacReleaseInstaller): ConnectUpdateFacility {
  return (reports) => ({
    async check() {
      const release = await installer.check();
      if (release) reports.available(release.version, !(await installer.canInstall()));
      else reports.upToDate();
    },
    async download() {
      await installer.download((transferred, total) =>
        reports.progress((transferred / total) * 100, transferred, total),
      );
      reports.downloaded();
    },
    install: () => installer.install(),
  });
}

/** What Windows and Linux offer, as far as it is used here. */
export type PlatformUpdater = {
  autoDownload: boolean;
  autoInstallOnAppQuit: boolean;
  allowDowngrade: boolean;
  on(event: 'update-available', listener: (update: { version: string }) => void): unknown;
  on(event: 'update-not-available' | 'update-downloaded' | 'error', listener: () => void): unknown;
  on(event: 'download-progress', listener: (progress: TransferProgress) => void): unknown;
  checkForUpdates(): Promise<unknown>;
  downloadUpdate(): Promise<unknown>;
  quitAndInstall(isSilent: boolean, isForceRunAfter: boolean): void;
};
type TransferProgress = { percent: number; transferred: number; total: number };

/** Windows and Linux: the platform's facility, which starts nothing by itself. */
export function platformUpdates(
  load: () => Promise<PlatformUpdater>,
  makeRoom?: () => void,
): ConnectUpdateFacility {
  return async (reports) => {
    const updater = await load();
    Object.assign(updater, { autoDownload: false, autoInstallOnAppQuit: false, allowDowngrade: false });
    updater.on('update-available', ({ version }) => reports.available(version));
    updater.on('update-not-available', reports.upToDate);
    updater.on('download-progress', ({ percent, transferred, total }) =>
      reports.progress(percent, transferred, total),
    );
    updater.on('update-downloaded', reports.downloaded);
    updater.on('error', reports.failed);
    return {
      check: () => updater.checkForUpdates(),
      download: () => updater.downloadUpdate(),
      install() {
        makeRoom?.();
        updater.quitAndInstall(true, true);
      },
    };
  };
}
