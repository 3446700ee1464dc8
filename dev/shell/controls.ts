import { app } from './app.ts';
import { autoUpdater } from './auto-updater.ts';
import { theBrowser } from './browser.ts';
import { BrowserWindow } from './browser-window.ts';
import { exchangeDisplay } from './desktop.ts';
import { openBoxes } from './dialog.ts';
import { downloads, saveDialog } from './downloads.ts';
import { Menu } from './menu.ts';
import { Notification } from './notification.ts';
import { powerMonitor } from './power-monitor.ts';
import { isKeptAwake } from './power-save-blocker.ts';
import { preventable } from './preventable-event.ts';
import { type KeychainState, safeStorage } from './safe-storage.ts';
import { shell } from './shell.ts';
import { systemBrowser } from './system-browser.ts';
import { Tray } from './tray.ts';

/** Who seems to send a request that the page itself could not send. */
export type Disguise = { frame: 'sub-frame' } | { address: string };

/**
 * What a test does in place of the person, the system and the desktop around the application. Windows are
 * named by their order of opening; the first one is the main window.
 */
export const controls = {
  /** Whoever connects lets waiting pages go on; before they are set up they would load without the bridge. */
  devtoolsAddress: async () => {
    await BrowserWindow.firstPageReady();
    return theBrowser().devtoolsAddress;
  },

  windows: () =>
    BrowserWindow.getAllWindows().map((window) => ({
      title: window.options.title ?? '',
      address: window.webContents.getURL(),
      isVisible: window.isVisible(),
      isFullScreen: window.isFullScreen(),
      isMinimized: window.isMinimized(),
      isFocused: window.isFocused(),
      isFlashing: window.isFlashing,
      isThrottled: window.webContents.isThrottled,
      overlay: window.overlay?.description,
      size: [window.options.width, window.options.height],
      bounds: window.getBounds(),
    })),
  closeWindow: (index = 0) => windowAt(index).close(),
  minimizeWindow: (index = 0) => windowAt(index).minimize(),
  exchangeDisplay,
  /** As macOS tells of it when another window or the lock screen covers one. */
  coverWindow: (index = 0) => void windowAt(index).emit('hide'),
  fillScreen: (index = 0) => windowAt(index).setFullScreen(true),
  sendAppCommand: (command: string, index = 0) => void windowAt(index).emit('app-command', {}, command),
  /** The window's content as a PNG. */
  picture: async (index = 0) => {
    const { session } = await windowAt(index).webContents.page;
    const { data } = await session.send('Page.captureScreenshot');
    return new Uint8Array(Buffer.from(data, 'base64'));
  },
  /** Cuts the network of all pages, or mends it. */
  setOffline: async (isOffline: boolean) => {
    for (const { webContents } of BrowserWindow.getAllWindows()) await webContents.setOnline(!isOffline);
  },
  killPage: async (index = 0) => {
    const { session } = await windowAt(index).webContents.page;
    void session.send('Page.crash');
  },
  requestAs: (disguise: Disguise, channel: string, argument?: unknown, index = 0) => {
    const page = windowAt(index).webContents;
    const { url } = page.mainFrame;
    if ('frame' in disguise) return page.request(channel, [argument], { url });
    page.mainFrame.url = disguise.address;
    const reply = page.request(channel, [argument]);
    page.mainFrame.url = url;
    return reply;
  },

  openMessageBoxes: () => openBoxes.map(({ options }) => options),
  answerMessageBox: (label: string | undefined) => {
    const [box] = openBoxes;
    if (!box) throw new Error('No message box is open');
    const { buttons = [], cancelId = 0 } = box.options;
    const button = label === undefined ? cancelId : buttons.indexOf(label);
    if (button < 0) throw new Error(`No button "${label}" among: ${buttons.join(', ')}`);
    box.answer(button);
  },

  applicationMenu: () => Menu.application?.labels() ?? [],
  pressMenu: (label: string) => Menu.application?.press(label),
  tray: () => {
    const { toolTip, menu, image } = theTray();
    return {
      toolTip,
      entries: menu?.labels() ?? [],
      isTemplate: image.isTemplateImage(),
      isEmpty: image.isEmpty(),
    };
  },
  pressTray: (label: string) => theTray().menu?.press(label),
  doubleClickTray: () => void theTray().emit('double-click', {}),

  notifications: () => [...Notification.shown].map(({ options: { title, body } }) => ({ title, body })),
  clickNotification: () => {
    const [notification] = Notification.shown;
    if (!notification) throw new Error('No notification is shown');
    notification.emit('click', {});
  },
  isKeptAwake,
  badgeCount: () => app.badgeCount,
  beeps: () => shell.beeps,

  setKeychain: (state: KeychainState) => {
    safeStorage.state = state;
  },
  addressesOpened: () => systemBrowser.opened,
  setSystemBrowser: (behaviour: Partial<Pick<typeof systemBrowser, 'behaviour' | 'person'>>) =>
    void Object.assign(systemBrowser, behaviour),
  downloads: () => downloads,
  cancelSaveDialogs: (isCancelled: boolean) => void Object.assign(saveDialog, { isCancelled }),

  updaterCalls: () => autoUpdater.calls,
  hasSingleInstanceLock: () => app.hasSingleInstanceLock(),
  updaterReports: (event: string, details?: unknown) => void autoUpdater.emit(event, details),

  /** As the system or the dock does it; the application may still refuse. */
  quit: () => void app.quit(),
  /** Ends the application as a system does that sends it a signal. */
  terminate: () => void process.emit('SIGTERM'),
  /** A shutdown or log-out, which asks every application to quit; answers whether this one lets it go on. */
  endSystemSession: () => {
    powerMonitor.emit('shutdown', preventable({}));
    return app.quit();
  },
  activate: () => void app.emit('activate', {}, false),
};

export type Controls = typeof controls;

function windowAt(index: number): BrowserWindow {
  const window = BrowserWindow.getAllWindows()[index];
  if (!window) throw new Error(`No window ${index} is open`);
  return window;
}

function theTray(): Tray {
  const [tray] = Tray.shown;
  if (!tray) throw new Error('No tray icon is shown');
  return tray;
}
