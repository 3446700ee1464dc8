import type { Session } from 'electron';
import { BrowserWindow } from './browser-window.ts';
import { downloadEvents } from './downloads.ts';

/** What all windows share of the browser's own storage. */
export const session = {
  defaultSession: Object.assign(downloadEvents, {
    async clearCache(): Promise<void> {
      const [window] = BrowserWindow.getAllWindows();
      const page = await window?.webContents.page;
      await page?.session.send('Network.clearBrowserCache');
    },
    /** Programs on a development machine find its proxy in their environment. */
    resolveProxy: async () => 'DIRECT',
  } satisfies Pick<Session, 'clearCache' | 'resolveProxy'>),
};
