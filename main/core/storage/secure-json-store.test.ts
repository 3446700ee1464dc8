import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  chownSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test, vi } from 'vitest';
import { z } from 'zod';
import { removeOrEmpty } from './durable-file.ts';
import { openSecureStore } from './secure-json-store.ts';
import { openTemporaryFolder } from './temporary-folder.fixture.ts';

function setUp(options?: { durable: boolean }) {
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const { folder, keychain } = temporary;
  return {
    folder,
    keychain,
    path: join(folder.path, 'x.enc'),
    store: openSecureStore(folder, 'x.enc', options),
  };
}

test('what cannot be read is no value, but stays on disk', () => {
  const { folder, keychain, path, store } = setUp();
  expect([store.load(), store.hasValue()]).toEqual([null, false]);

  for (const content of ['from another keychain', 'locked:7b2261', folder.cipher.encrypt('{"cut')]) {
    writeFileSync(path, content);
    expect([store.load(), store.hasValue()]).toEqual([null, true]);
  }

  store.save({ kept: true });
  keychain.backend = 'basic_text';
  expect([store.available(), store.load(), store.hasValue()]).toEqual([false, null, true]);
  expect(() => store.save({})).toThrow('Secure OS credential storage is unavailable');
  keychain.backend = 'gnome_libsecret';
  expect(store.load()).toEqual({ kept: true });

  keychain.isUnlocked = false;
  store.clear();
  expect(store.hasValue()).toBe(false);
});

test.skipIf(process.platform === 'win32').each([true, false])(
  'nobody but its owner can read the file (durable: %s)',
  (durable) => {
    const { path, store } = setUp({ durable });
    store.save({});
    expect(statSync(path).mode & 0o777).toBe(0o600);
  },
);

test.each([true, false])(
  'a write that fails leaves the target and no temporary file (durable: %s)',
  (durable) => {
    const { folder, path, store } = setUp({ durable });
    mkdirSync(path);
    expect(() => store.save({})).toThrow();
    expect(readdirSync(folder.path)).toEqual(['x.enc']);
  },
);

test.skipIf(process.platform === 'win32').each([true, false])(
  'a file that cannot be removed is emptied, and no value any more (durable: %s)',
  (durable) => {
    const { folder, path, store } = setUp({ durable });
    store.save({ kept: true });
    const isRoot = process.geteuid?.() === 0;
    // Nothing is read-only to root.
    if (isRoot) for (const owned of [folder.path, path]) chownSync(owned, 65_534, 65_534);
    chmodSync(folder.path, 0o555);
    if (isRoot) process.seteuid?.(65_534);
    try {
      store.clear();
      expect([readdirSync(folder.path), store.hasValue(), store.load()]).toEqual([['x.enc'], false, null]);
    } finally {
      if (isRoot) process.seteuid?.(0);
      chmodSync(folder.path, 0o755);
    }
  },
);

test('only a plain store makes its folder', () => {
  const { folder, store } = setUp({ durable: true });
  rmSync(folder.path, { recursive: true });
  expect(() => store.save({})).toThrow('JOURNAL_DIRECTORY_UNAVAILABLE');
  expect(existsSync(folder.path)).toBe(false);
  openSecureStore(folder, 'x.enc').save({});
  expect(store.load()).toEqual({});
});

test('a durable clear removes its own leftovers and refuses linked files', () => {
  const { folder, path, store } = setUp({ durable: true });
  const uuid = '0b5bb6b1-44d7-4a55-9a5f-3a4b8f2f7c11';
  const others = [`y.enc.${uuid}.tmp`, `x.enc.${uuid.toUpperCase()}.tmp`, 'x.enc.tmp'];
  for (const name of [`x.enc.${uuid}.tmp`, ...others]) writeFileSync(join(folder.path, name), '');
  store.clear();
  expect(readdirSync(folder.path).sort()).toEqual(others.sort());

  const target = join(folder.path, 'target');
  writeFileSync(target, 'precious');
  symlinkSync(target, path);
  expect(() => store.clear()).toThrow('JOURNAL_FILE_UNSAFE');
  expect(existsSync(path)).toBe(true);
});

test('of a file that a backup has linked only its own name goes, and it is never emptied', () => {
  const { folder, path, store } = setUp({ durable: true });
  store.save({ kept: true });
  const backup = join(folder.path, 'backup');
  linkSync(path, backup);
  const inReadOnlyFolder = () => {
    throw Object.assign(new Error('EACCES'), { code: 'EACCES' });
  };
  expect(() => removeOrEmpty(path, inReadOnlyFolder)).toThrow('EACCES');
  store.clear();
  expect([existsSync(path), statSync(backup).size > 0]).toEqual([false, true]);
});

test('a file that nobody can understand any more is put aside and told of', () => {
  const { folder, keychain, path } = setUp();
  const onLost = vi.fn();
  const store = openSecureStore({ ...folder, onLost }, 'x.enc');
  const form = z.object({ version: z.literal(1) });
  const sound = folder.cipher.encrypt('{"version":1}');
  writeFileSync(path, sound);
  keychain.isUnlocked = false;
  expect(() => store.read(form)).toThrow('Secure OS credential storage is unavailable');
  keychain.isUnlocked = true;
  expect(store.read(form)).toEqual({ version: 1 });

  const damages = [
    () => writeFileSync(path, sound.subarray(0, 20)),
    () => writeFileSync(path, 'from another keychain'),
    () => writeFileSync(path, folder.cipher.encrypt('{"version":2}')),
    () => mkdirSync(path),
  ];
  for (const damage of damages) {
    damage();
    expect([store.read(form), readdirSync(folder.path)]).toEqual([null, ['x.enc.unreadable']]);
  }
  expect(onLost.mock.calls).toEqual(damages.map(() => ['x.enc']));
  store.remove();
  expect(readdirSync(folder.path)).toHaveLength(1);
  store.clear();
  expect(readdirSync(folder.path)).toEqual([]);
});

test.each([true, false])('a killed process leaves a whole value (durable: %s)', async (durable) => {
  const { folder } = setUp();
  const cipher = { ...folder.cipher, decrypt: String };
  const store = openSecureStore({ ...folder, cipher }, 'x.enc');
  const writer = fileURLToPath(new URL('./endless-writer.fixture.ts', import.meta.url));
  for (let kill = 0; kill < 4; kill += 1) {
    const child = spawn(process.execPath, [writer, folder.path, String(durable)], { stdio: 'pipe' });
    await once(child.stdout, 'data');
    child.kill('SIGKILL');
    await once(child, 'exit');
    const value = String(store.load());
    expect(value === (value[0] ?? '').repeat(4_000_000)).toBe(true);
  }
});
