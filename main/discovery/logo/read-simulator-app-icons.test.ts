import { mkdirSync, mkdtempDisposableSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readSimulatorAppIcons } from './read-simulator-app-icons.ts';

const udid = '6A0F4C52-9D1B-4E0A-8C77-1F2E3D4C5B6A';

test.for([
  [
    'the icons of an app, the largest first',
    udid,
    { CFBundleIcons: { CFBundlePrimaryIcon: { CFBundleIconFiles: ['Icon20', 'Icon60.png', '../Secret'] } } },
    ['Icon60@3x.png', 'Icon60@2x.png', 'Icon20.png'],
  ],
  ['the icon of an old app', udid, { CFBundleIcons: 'none', CFBundleIconFile: 'Icon20' }, ['Icon20.png']],
  ['nothing of a real phone', '00008110-001A2B3C4D5E6F70', { CFBundleIconFile: 'Icon20' }, []],
] as const)('reads %s', async ([, device, list, expected]) => {
  using folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-'));
  const app = join(folder.path, 'Dalmuri.app');
  mkdirSync(app);
  for (const name of ['Icon20.png', 'Icon60@2x.png', 'Icon60@3x.png']) writeFileSync(join(app, name), name);
  writeFileSync(join(folder.path, 'Secret.png'), 'secret');
  const info = { CFBundleIdentifier: 'example.dalmuri', ...list };
  const { signal } = new AbortController();
  const found: string[] = [];
  const icons = readSimulatorAppIcons(device, 'example.dalmuri', signal, {
    platform: 'darwin',
    environment: {},
    run: async (program) => (program === 'xcrun' ? `${app}\n` : JSON.stringify(info)),
  });
  for await (const file of icons) found.push(file.toString());
  expect(found).toEqual(expected);
});
