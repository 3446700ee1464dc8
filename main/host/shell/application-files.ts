import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { type PageName, pageAddress } from '../windows/page-address.ts';

/** Finds what belongs to the application, from the folder of its main program. */
export function locateApplicationFiles(programFolder: string) {
  const icons = app.isPackaged
    ? join(process.resourcesPath, 'icons')
    : join(programFolder, '../../build/icons');
  // A plain Node.js may not find its way into the archive that a package holds the application in.
  const helpers = app.isPackaged ? join(`${app.getAppPath()}.unpacked`, 'dist/main') : programFolder;
  const renderer = join(programFolder, '../renderer');
  const devServerUrl = app.isPackaged ? undefined : process.env.VOSTREL_DEV_SERVER_URL;

  return {
    icon: join(icons, 'icon.png'),
    trayImage: join(icons, process.platform === 'darwin' ? 'trayTemplate.png' : 'tray.png'),
    browserWorkerEntry: join(helpers, 'web-browser-worker.mjs'),
    bridgeScript: join(programFolder, '../bridge/bridge.cjs'),
    addressOf: (page: PageName) => pageAddress(page, renderer, devServerUrl),
    readPackageDescription: (): unknown =>
      JSON.parse(readFileSync(join(app.getAppPath(), 'package.json'), 'utf8')),
  };
}
