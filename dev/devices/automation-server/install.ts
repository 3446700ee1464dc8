import { existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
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

/**
 * Puts a server where the application installs its automation engine, so that it starts it as its own: a stand-in, or
 * the real one with a driver for stand-in phones, which takes a second longer to start.
 */
export function installAutomationServer(userData: string, server: 'stand-in' | 'appium' = 'stand-in'): void {
  const engine = engineOf(userData);
  if (!existsSync(markOf(userData)) || readFileSync(markOf(userData), 'utf8') !== server) {
    rmSync(engine, { recursive: true, force: true });
  }
  const packages = join(engine, 'node_modules');
  const drivers = join(engine, 'drivers/node_modules');
  writeAndroidDriver(drivers);
  writePackage(drivers, 'appium-xcuitest-driver', standInDrivers.xcuitest.version);
  if (server === 'appium') linkAppium(packages, drivers);
  else {
    const program = pathToFileURL(join(import.meta.dirname, 'server.ts')).href;
    writePackage(packages, 'appium', '3.9.0', `import(${JSON.stringify(program)});`);
  }
  writeFileSync(markOf(userData), server);
}

function linkAppium(packages: string, drivers: string): void {
  const appium = dirname(createRequire(import.meta.url).resolve('appium/package.json'));
  mkdirSync(packages, { recursive: true });
  if (!existsSync(join(packages, 'appium'))) symlinkSync(appium, join(packages, 'appium'), 'junction');
  const driver = join(import.meta.dirname, '../appium/driver.ts');
  const program = `exports.PhoneDriver = require(${JSON.stringify(driver)}).PhoneDriver;`;
  for (const [driverName, automationName, platform] of [
    ['uiautomator2', 'UiAutomator2', 'Android'],
    ['xcuitest', 'XCUITest', 'iOS'],
  ] as const) {
    const { version } = standInDrivers[driverName];
    const describes = { driverName, automationName, platformNames: [platform], mainClass: 'PhoneDriver' };
    const details = { peerDependencies: { appium: '^3.0.0' }, appium: describes };
    writePackage(drivers, `appium-${driverName}-driver`, version, program, details);
  }
}

export function writeAndroidDriver(drivers: string): void {
  const name = 'appium-uiautomator2-driver';
  writePackage(drivers, name, standInDrivers.uiautomator2.version);
  const inside = join(drivers, name, 'node_modules');
  for (const [part, version] of Object.entries(insideAndroidDriver)) writePackage(inside, part, version);
}

export function writePackage(
  folder: string,
  name: string,
  version: string,
  program = '',
  details: Record<string, unknown> = {},
): void {
  const home = join(folder, name);
  mkdirSync(home, { recursive: true });
  writeFileSync(join(home, 'package.json'), JSON.stringify({ name, version, main: 'index.js', ...details }));
  writeFileSync(join(home, 'index.js'), program);
}
