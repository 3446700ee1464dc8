/*
 * Answers the page's requests about the program itself: its version and platform, quitting,
 * updates and the clearing of local data. Two handlers work the other way round and write what the
 * page reports into the shared `activity`. Clearing local data is the one operation here that
 * waits in the queue, so that it does not run in the midst of another queued one.
 */
import { z } from 'zod';
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { Shutdown } from '../lifecycle/shutdown.ts';
import type { UpdateInstallation } from '../lifecycle/update-installation.ts';
import type { UpdateManager } from '../updates/update-manager.ts';
import type { Handlers } from './handler.ts';

type AppHandlersOptions = {
  version: string;
  activity: HostActivity;
  enqueue: EnqueueOperation;
  shutdown: Pick<Shutdown, 'askAndQuit'>;
  updateManager: UpdateManager;
  updateInstallation: Pick<UpdateInstallation, 'tryInstallUpdate'>;
};

export function createAppHandlers(options: AppHandlersOptions): Handlers<'app'> {
  const { activity, shutdown, updateInstallation, updateManager } = options;
  return {
    'app:get-version': () => options.version,
    'app:get-platform': () => process.platform as 'darwin' | 'win32' | 'linux',
    'app:ping': () => ({ message: 'pong', timestamp: Date.now() }),
    'app:quit': () => shutdown.askAndQuit(),
    'app:set-open-work': (hasOpenWork, page) => {
      // `parse` throws on anything but a boolean before the flag or the throttling has changed.
      // With `true` the page counts as unsaved and keeps its full pace; `false` undoes both.
      activity.isPageUnsaved = z.boolean().parse(hasOpenWork);
      // A batch of tests is open work, and has to keep its pace while the window is hidden.
      page.setBackgroundThrottling(!hasOpenWork);
    },
    'app:set-batch-running': (isRunning) => {
      activity.isBatchRunning = z.boolean().parse(isRunning);
    },
    'app:check-update': () => updateManager.checkForUpdates(),
    'app:download-update': () => updateManager.downloadUpdate(),
    'app:get-update-status': () => updateManager.getStatus(),
    'app:install-update': () => updateInstallation.tryInstallUpdate(),
    'app:clean-local-data': () => options.enqueue(() => updateManager.cleanLocalCacheAndSession()),
  };
}
