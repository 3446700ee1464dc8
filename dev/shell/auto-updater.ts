import { EventEmitter, once } from 'node:events';

/** Stands in for the platform's update facility: notes what it is told and finds what a test gives it. */
class DevelopmentUpdater extends EventEmitter {
  autoDownload = true;
  autoInstallOnAppQuit = true;
  allowDowngrade = false;
  /** Whether this package is of a kind that can replace itself. */
  isActive = true;
  readonly calls: string[] = [];

  /** Reports what it found before it answers. */
  async checkForUpdates(): Promise<object | null> {
    this.calls.push('check');
    if (!this.isActive) return null;
    this.emit('checking-for-update');
    await this.#hear('update-available', 'update-not-available');
    return {};
  }

  async downloadUpdate(): Promise<string[]> {
    this.calls.push('download');
    await this.#hear('update-downloaded');
    return [];
  }

  quitAndInstall(isSilent = false, isForceRunAfter = false): void {
    this.calls.push(`install${isSilent ? ' silently' : ''}${isForceRunAfter ? ' and start again' : ''}`);
  }

  /** Waits for a report; one of an error ends the wait with that error. */
  #hear(...reports: string[]): Promise<unknown> {
    return Promise.race(reports.map((report) => once(this, report)));
  }
}

export const autoUpdater = new DevelopmentUpdater();
export default { autoUpdater };
