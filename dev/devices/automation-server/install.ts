import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** As the server lists them. */
export const standInDrivers = {
  uiautomator2: { version: '8.7.3' },
  xcuitest: { version: '12.0.0' },
};

/** The versions with which a clean-up of a phone is allowed. */
const insideAndroidDriver = {
  'appium-android-driver': '14.2.5',
  'appium-adb': '16.1.2',
  'io.appium.settings': '8.4.5',
  'appium-uiautomator2-server': '10.7.6',
};

const engineOf = (userData: string) => join(userData, 'automation-engine');
const markOf = (userData: string) => join(engineOf(userData), 'stand-in');

/** Makes room for the real engine, which is to drive real phones. */
export function removeAutomationServer(userData: string): void {
  if (existsSync(markOf(userData))) rmSync(engineOf(userData), { recursive: true });
}

/** Puts the stand-in where the application installs its automation engine, so that it starts it as its own. */
export function installAutomationServer(userData: string): void {
  const engine = engineOf(userData);
  if (!existsSync(markOf(userData))) rmSync(engine, { recursive: true, force: true });
  const server = pathToFileURL(join(import.meta.dirname, 'server.ts')).href;
  writePackage(join(engine, 'node_modules'), 'appium', '3.9.0', `import(${JSON.stringify(server)});`);
  const drivers = join(engine, 'drivers/node_modules');
  writePackage(drivers, 'appium-xcuitest-driver', standInDrivers.xcuitest.version);
  writeAndroidDriver(drivers);
  writeFileSync(markOf(userData), '');
}

export function writeAndroidDriver(drivers: string): void {
  const name = 'appium-uiautomator2-driver';
  writePackage(drivers, name, standInDrivers.uiautomator2.version);
  const inside = join(drivers, name, 'node_modules');
  for (const [part, version] of Object.entries(insideAndroidDriver)) writePackage(inside, part, version);
}

export function writePackage(folder: string, name: string, version: string, program = ''): void {
  const home = join(folder, name);
  mkdirSync(home, { recursive: true });
  writeFileSync(join(home, 'package.json'), JSON.stringify({ name, version, main: 'index.js' }));
  writeFileSync(join(home, 'index.js'), program);
}
