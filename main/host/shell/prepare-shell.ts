import { app } from 'electron';
import { endFailedStart } from './failed-start.ts';

/*
 * What the shell has to know before anything else of the application is loaded. `main/index.ts` imports this file
 * first.
 */

process.once('uncaughtException', endFailedStart);
void app.whenReady().then(() => process.off('uncaughtException', endFailedStart));

// Windows would look for a tool in the current folder first, where somebody may have left a program of its name.
if (process.platform === 'win32') process.env.NoDefaultCurrentDirectoryInExePath = '1';

// Beside an installed application, a development run has data and a single-instance lock of its own.
const { VOSTREL_USER_DATA, XDG_CURRENT_DESKTOP = '' } = process.env;
if (VOSTREL_USER_DATA && !app.isPackaged) app.setPath('userData', VOSTREL_USER_DATA);

// Left to itself, Chromium finds the keyring of a few desktops only, and protects nothing on all others.
const hasOtherKeyring = XDG_CURRENT_DESKTOP.includes('KDE') || app.commandLine.hasSwitch('password-store');
if (process.platform === 'linux' && !hasOtherKeyring)
  app.commandLine.appendSwitch('password-store', 'gnome-libsecret');
