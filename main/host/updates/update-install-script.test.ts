import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { setUpMac } from './mac.fixture.ts';
import { updateInstallScript } from './update-install-script.ts';

type Installation = {
  /** What the new version does once it runs; it acknowledges in `$ACK`. */
  program: string;
  /** Kills the installing process right after so many moves. */
  killAfterMove?: number;
  /** Lets a minute pass in a second or two. */
  isHurried?: boolean;
};

/** Installs version 2.0.0 over 1.0.0, which still runs for a moment. */
async function install({ program, killAfterMove, isHurried }: Installation) {
  const mac = setUpMac();
  const transaction = join(mac.installed, '../.vostrel-update-1');
  const staged = join(transaction, 'extracted/Vostrel.app');
  mac.makeBundle(staged, '2.0.0', program);
  const updates = join(mac.userData, 'updates');
  mkdirSync(updates);
  const script = join(updates, '1.sh');
  writeFileSync(script, updateInstallScript);
  const moves = join(mac.root, 'moves');
  mac.tool(
    'mv',
    `/bin/mv "$@"; echo >>${moves}; [ $(wc -l <${moves}) != ${killAfterMove} ] || kill -9 $PPID`,
  );
  if (isHurried) mac.tool('sleep', 'exec /bin/sleep 0.001');

  const old = String(spawn('/bin/sleep', ['0.2']).pid);
  const journal = join(updates, 'pending.json');
  const ack = join(updates, '1.ack');
  const backup = join(transaction, 'previous.app');
  const log = join(updates, 'install.log');
  const installation = spawn('bash', [script, old, mac.installed, staged, backup, journal, ack, log], {
    env: { PATH: `${join(mac.root, 'tools')}:${process.env.PATH}`, ACK: ack, OLD: old },
    stdio: 'ignore',
  });
  const [code] = await once(installation, 'exit');
  const error = existsSync(`${journal}.error`) ? readFileSync(`${journal}.error`, 'utf8') : '';
  return { code, error, ...mac };
}

const stays = { code: 0, installed: '2.0.0', starts: ['started 2.0.0'], error: '' };
const isTakenBack = {
  code: 1,
  installed: '1.0.0',
  starts: ['started 2.0.0', 'started 1.0.0'],
  error: 'UPDATE_INSTALL_FAILED',
};

test.each<[string, Installation, typeof stays]>([
  [
    'stays if it starts after the old one',
    { program: 'kill -0 $OLD 2>/dev/null || echo ready >$ACK' },
    stays,
  ],
  ['is taken back if it ends', { program: 'exit 0' }, isTakenBack],
  ['is taken back if it hangs', { program: 'exec /bin/sleep 60', isHurried: true }, isTakenBack],
])('a new version %s', async (_, installation, { starts, ...outcome }) => {
  const { code, error, installedVersion, ...mac } = await install(installation);
  expect({ code, error, installed: installedVersion() }).toEqual(outcome);
  await vi.waitFor(() => expect(mac.starts()).toEqual(starts));
  expect(mac.applications()).toEqual(['Vostrel.app']);
});

test.each([1, 2, 3, 4])('an installation killed after move %i leaves a whole application', async (move) => {
  const { installedVersion } = await install({ program: 'exit 1', killAfterMove: move });
  expect(installedVersion()).toBe(move === 2 ? '2.0.0' : '1.0.0');
});
