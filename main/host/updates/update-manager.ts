import type { LocalDataCleanup, UpdateStatus } from '../../../shared/contracts/channels/update-status.ts';
import { cleanLocalData, type LocalData } from './clean-local-data.ts';
import type { ConnectUpdateFacility, UpdateFacility } from './update-facility.ts';

/** Leaves the page a moment to show that the download is complete. */
const installDelayMs = 1500;

type UpdateManagerOptions = LocalData & {
  currentVersion: string;
  /** A development run has nothing that an update could replace. */
  isPackaged: boolean;
  connectUpdates: ConnectUpdateFacility;
};

/** Knows how far the application is with its next version, and takes one step at a time towards it. */
export class UpdateManager {
  onDownloaded: (() => void) | undefined;
  onInstallError: (() => void) | undefined;

  readonly #options: UpdateManagerOptions;
  #status: UpdateStatus;
  #facility: Promise<UpdateFacility> | undefined;
  #step: Promise<UpdateStatus> | undefined;

  constructor(options: UpdateManagerOptions) {
    this.#options = options;
    this.#status = { status: 'IDLE', currentVersion: options.currentVersion, checkedAt: Date.now() };
  }

  getStatus(): UpdateStatus {
    return { ...this.#status };
  }

  async checkForUpdates(): Promise<UpdateStatus> {
    if (this.#step) return this.#step;
    const isUnderWay = ['DOWNLOADING', 'DOWNLOADED', 'INSTALLING'].includes(this.#status.status);
    if (isUnderWay || !this.#options.isPackaged) return this.getStatus();
    this.#setState({ status: 'CHECKING', checkedAt: Date.now() });
    return this.#take(async (facility) => {
      await facility.check();
      // A kind of package that cannot replace itself answers without a report.
      if (this.#status.status === 'CHECKING') this.#setState({ status: 'IDLE' });
    });
  }

  async downloadUpdate(): Promise<UpdateStatus> {
    if (this.#step) return this.#step;
    const { status, latestVersion } = this.#status;
    if (!latestVersion || (status !== 'AVAILABLE' && status !== 'ERROR')) return this.getStatus();
    this.#setState({ status: 'DOWNLOADING', downloadPercent: 0 });
    return this.#take((facility) => facility.download());
  }

  /** Whether an installation has started; it ends the application by itself. */
  installUpdate(): boolean {
    if (this.#status.status !== 'DOWNLOADED') return false;
    this.#setState({ status: 'INSTALLING' });
    void this.#connect()
      .then((facility) => facility.install())
      .catch(() => this.#fail());
    return true;
  }

  deferInstallation(): void {
    this.#setState({ messageKey: 'desktopRelease.updateDeferred' });
  }

  cleanLocalCacheAndSession(): Promise<LocalDataCleanup> {
    return cleanLocalData(this.#options);
  }

  #take(step: (facility: UpdateFacility) => Promise<unknown>): Promise<UpdateStatus> {
    this.#step = this.#connect()
      .then(step)
      .catch(() => this.#fail())
      .then(() => {
        this.#step = undefined;
        return this.getStatus();
      });
    return this.#step;
  }

  async #connect(): Promise<UpdateFacility> {
    this.#facility ??= Promise.resolve(
      this.#options.connectUpdates({
        available: (latestVersion, isManual) =>
          this.#setState({
            status: 'AVAILABLE',
            latestVersion,
            downloadPercent: 0,
            messageKey: isManual ? 'desktopRelease.manualUpdates' : undefined,
          }),
        upToDate: () =>
          this.#setState({ status: 'UP_TO_DATE', latestVersion: undefined, messageKey: undefined }),
        progress: (downloadPercent, transferredBytes, totalBytes) =>
          this.#setState({ status: 'DOWNLOADING', downloadPercent, transferredBytes, totalBytes }),
        downloaded: () => {
          this.#setState({ status: 'DOWNLOADED', downloadPercent: 100 });
          setTimeout(() => this.onDownloaded?.(), installDelayMs);
        },
        failed: () => this.#fail(),
      }),
    );
    // One that could not be loaded is tried again with the next step.
    this.#facility.catch(() => {
      this.#facility = undefined;
    });
    return this.#facility;
  }

  #fail(): void {
    const wasInstalling = this.#status.status === 'INSTALLING';
    this.#setState({ status: 'ERROR' });
    if (wasInstalling) this.onInstallError?.();
  }

  #setState(change: Partial<UpdateStatus>): void {
    this.#status = { ...this.#status, ...change };
  }
}
