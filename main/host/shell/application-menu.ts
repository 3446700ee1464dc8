import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import { product } from '../../../shared/product.ts';
import type { LocalizedText } from './localized-text.ts';

type ApplicationMenuOptions = {
  icon: string;
  localizedText: LocalizedText;
  showMainWindow: () => void;
  closeMainWindow: () => void;
  quit: () => void;
};

export function installApplicationMenu(options: ApplicationMenuOptions): void {
  app.setAboutPanelOptions({
    applicationName: product.name,
    applicationVersion: app.getVersion(),
    iconPath: options.icon,
  });
  if (process.platform === 'darwin') app.dock?.setIcon(options.icon);
  Menu.setApplicationMenu(Menu.buildFromTemplate(createTemplate(options)));
}

function createTemplate(options: ApplicationMenuOptions): MenuItemConstructorOptions[] {
  const { localizedText: text, showMainWindow, closeMainWindow, quit } = options;
  const isMac = process.platform === 'darwin';
  const separator = { type: 'separator' } as const;

  const application: MenuItemConstructorOptions = {
    label: product.name,
    submenu: [
      { role: 'about', label: text('desktopNative.about') },
      separator,
      { role: 'services' },
      separator,
      { role: 'hide' },
      { role: 'hideOthers' },
      { role: 'unhide' },
      separator,
      { label: text('desktopNative.quit'), accelerator: 'Cmd+Q', click: quit },
    ],
  };
  const file: MenuItemConstructorOptions = {
    label: text('desktopNative.file'),
    submenu: [
      { label: text('desktopNative.openWindow'), accelerator: 'CmdOrCtrl+Shift+O', click: showMainWindow },
      { label: text('desktopNative.closeWindow'), accelerator: 'CmdOrCtrl+W', click: closeMainWindow },
      ...(isMac ? [] : [{ label: text('desktopNative.quit'), accelerator: 'Ctrl+Q', click: quit }]),
    ],
  };
  const view: MenuItemConstructorOptions = {
    label: text('desktopNative.view'),
    submenu: [
      { role: 'resetZoom' },
      { role: 'zoomIn' },
      { role: 'zoomOut' },
      separator,
      { role: 'togglefullscreen' },
      ...(app.isPackaged
        ? []
        : [separator, { role: 'reload' } as const, { role: 'toggleDevTools' } as const]),
    ],
  };
  return [...(isMac ? [application] : []), file, { role: 'editMenu' }, view, { role: 'windowMenu' }];
}
