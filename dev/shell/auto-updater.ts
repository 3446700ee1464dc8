import { EventEmitter } from 'node:events';

/** Stands in for the platform's update facility: notes what it is told and finds what a test gives it. */
class DevelopmentUpdater extends EventEmitter {
  autoDownload = true;
  autoInstallOnAppQuit = true;
  allowDowngrade = false;
  readonly calls: string[] = [];

  async checkForUpdates(): Promise<null> {
    this.calls.push('check');
    this.emit('checking-for-update');
    return null;
  }

  async downloadUpdate(): Promise<string[]> {
    this.calls.push('download');
    return [];
  }

  quitAndInstall(isSilent = false, isForceRunAfter = false): void {
    this.calls.push(`install${isSilent ? ' silently' : ''}${isForceRunAfter ? ' and start again' : ''}`);
  }
}

export const autoUpdater = new DevelopmentUpdater();
export default { autoUpdater };
