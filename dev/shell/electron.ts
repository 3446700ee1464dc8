/** What `import ... from 'electron'` finds while the stand-in runs the application. */
export { app } from './app.ts';
export { BrowserWindow } from './browser-window.ts';
export { nativeTheme, screen } from './desktop.ts';
export { dialog } from './dialog.ts';
export { ipcMain } from './ipc-main.ts';
export { Menu } from './menu.ts';
export { nativeImage } from './native-image.ts';
export { net } from './net.ts';
export { Notification } from './notification.ts';
export { powerMonitor } from './power-monitor.ts';
export { powerSaveBlocker } from './power-save-blocker.ts';
export { safeStorage } from './safe-storage.ts';
export { session } from './session.ts';
export { shell } from './shell.ts';
export { Tray } from './tray.ts';
