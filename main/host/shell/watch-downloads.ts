import type { DownloadItem, Session } from 'electron';
import type { HostActivity } from '../../core/activity/host-activity.ts';

/** Notes whether a file is being saved. One whose connection broke may never go on, so it doesn't count. */
export function watchDownloads(session: Pick<Session, 'on'>, activity: HostActivity): void {
  const running = new Set<DownloadItem>();
  const note = (item: DownloadItem, isRunning: boolean) => {
    if (isRunning) running.add(item);
    else running.delete(item);
    activity.isSavingFile = running.size > 0;
  };
  session.on('will-download', (_event, item) => {
    note(item, true);
    item.on('updated', (_updated, state) => note(item, state === 'progressing'));
    item.once('done', () => note(item, false));
  });
}
