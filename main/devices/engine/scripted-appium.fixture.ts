import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';

/* Runs as the automation server and its command line, with drivers that do nothing. */

const { APPIUM_HOME = '' } = process.env;
const list = join(APPIUM_HOME, 'listed-drivers.json');
const listed = existsSync(list) ? JSON.parse(readFileSync(list, 'utf8')) : {};
const [first, command, driver = ''] = process.argv.slice(2);

/** The versions inside the driver that the application knows. */
const inside = {
  'appium-android-driver': '14.2.5',
  'appium-adb': '16.1.2',
  'io.appium.settings': '8.4.5',
  'appium-uiautomator2-server': '10.7.6',
};

function describe(folder: string, version: string): void {
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ main: 'index.js', version }));
  writeFileSync(join(folder, 'index.js'), '');
}

if (first !== 'driver') {
  const port = Number(process.argv[process.argv.indexOf('--port') + 1]);
  createServer((_request, response) => response.end('{"value":{"ready":true}}')).listen(port, '127.0.0.1');
} else if (command === 'install') {
  const folder = join(APPIUM_HOME, 'node_modules', `appium-${driver}-driver`);
  describe(folder, '8.7.3');
  for (const [name, version] of Object.entries(inside)) describe(join(folder, 'node_modules', name), version);
  writeFileSync(list, JSON.stringify({ ...listed, [driver]: { version: '8.7.3' } }));
} else console.log(JSON.stringify(listed));
