import type { BrowserWindow } from 'electron';

/** Calls back once the window has something to show. With Wayland only the end of loading may tell. */
export function onceReadyToShow(window: BrowserWindow, onReady: () => void): void {
  let wasReady = false;
  const settle = () => {
    if (wasReady || window.isDestroyed()) return;
    wasReady = true;
    onReady();
  };
  window.once('ready-to-show', settle);
  window.webContents.once('did-finish-load', settle);
}
