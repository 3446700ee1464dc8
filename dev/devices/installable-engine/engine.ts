import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { writeAndroidDriver } from '../automation-server/install.ts';

/* Runs as an automation server that begins without drivers, and as its command line. */

const { APPIUM_HOME = '' } = process.env;
const list = join(APPIUM_HOME, 'listed-drivers.json');
const [first, command, driver = ''] = process.argv.slice(2);

if (first !== 'driver') {
  const port = Number(process.argv[process.argv.indexOf('--port') + 1]);
  createServer((_request, response) => response.end('{"value":{"ready":true}}')).listen(port, '127.0.0.1');
} else if (command === 'install') {
  writeAndroidDriver(join(APPIUM_HOME, 'node_modules'));
  writeFileSync(list, JSON.stringify({ [driver]: { version: '8.7.3' } }));
} else console.log(existsSync(list) ? readFileSync(list, 'utf8') : '{}');
