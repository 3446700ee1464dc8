import type { App } from 'electron';

/** Takes the lock of the one running application; only its holder hears of a second start. */
export function acquireSingleInstanceLock(app: App, onSecondInstance: () => void): boolean {
  const isFirst = app.requestSingleInstanceLock();
  if (isFirst) app.on('second-instance', onSecondInstance);
  return isFirst;
}

/** An update of an AppImage starts the new version while this one still runs, which would send it away. */
export function makeRoomForUpdate(app: App): void {
  if (process.env.APPIMAGE) app.releaseSingleInstanceLock();
}
