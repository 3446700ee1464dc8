import type { BrowserWindow } from 'electron';

/** How long after loading a page is sure to have been drawn. */
const drawingMs = 100;

/** Calls back once the window has something to show. With Wayland, a hidden window may never report that. */
export function onceReadyToShow(window: BrowserWindow, onReady: () => void): void {
  let wasReady = false;
  const settle = () => {
    if (wasReady || window.isDestroyed()) return;
    wasReady = true;
    onReady();
  };
  window.once('ready-to-show', settle);
  window.webContents.once('did-finish-load', () => setTimeout(settle, drawingMs));
}
