/*
 * Puts a question to the user in a modal warning box and answers true only when the accepting
 * button is pressed.
 */
import { dialog } from 'electron';
import type { AskOverMainWindow } from '../../core/consent/ask-over-main-window.ts';
import type { MainWindow } from './main-window.ts';

/** Asks in a message box that belongs to the main window. */
export function createAskOverMainWindow(mainWindow: Pick<MainWindow, 'window'>): AskOverMainWindow {
  return async ({ accept, detail, message, refuse, signal, title }) => {
    const { window } = mainWindow;
    if (!window) return false;
    const { response } = await dialog.showMessageBox(window, {
      type: 'warning',
      title,
      message,
      detail,
      buttons: [refuse, accept],
      defaultId: 0,
      cancelId: 0,
      noLink: true,
      signal,
    });
    // Refusing is button 0, both default and cancel, so Escape or closing the box counts as no.
    return response === 1;
  };
}
