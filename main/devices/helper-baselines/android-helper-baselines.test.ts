import { expect, onTestFinished, test } from 'vitest';
import { galaxy, pixel } from '../../../dev/devices/sample-phones.ts';
import { connectPhones } from '../../../dev/test/connect-phones.ts';
import { openSecureStore } from '../../core/storage/secure-json-store.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { AdbManager } from '../android/adb-manager.ts';
import { AndroidHelperBaselines } from './android-helper-baselines.ts';

const { signal } = new AbortController();
const { serial } = pixel;
const mina = { serverUrl: 'https://app.vostrel.example', userId: 'mina' };
const seoyeon = { ...mina, userId: 'seoyeon' };
const helper = { packageName: 'io.appium.uiautomator2.server', versionName: '10.7.6', versionCode: 71 };

/** Real notes over the stand-in for adb; `world` tells what a test changes around them. */
function setUp() {
  const { adbPath, phones } = connectPhones(pixel, galaxy);
  const temporary = openTemporaryFolder();
  onTestFinished(() => temporary[Symbol.dispose]());
  const store = openSecureStore(temporary.folder, 'android-helper-baselines.enc', { durable: true });
  const world = { isAudited: true, isIdle: true, accepts: true, signedIn: ['mina', 'seoyeon', 'user7'] };
  const adb = new AdbManager(adbPath);

  const baselines = new AndroidHelperBaselines({
    store,
    async authorize({ userId }) {
      const assertCurrent = () => {
        if (!world.signedIn.includes(userId)) throw new Error('SESSION_CHANGED');
      };
      assertCurrent();
      return { assertCurrent, dispose() {} };
    },
    device: (deviceId) => adb.getHelperMaintenance(deviceId),
    auditedDriver: async () => world.isAudited,
    async assertIdle() {
      if (!world.isIdle) throw new Error('BUSY');
    },
    confirm: async () => world.accepts,
  });

  /** A session of an account on the phone, which installs a helper app. */
  async function runSession(scope = mina, installed = helper): Promise<void> {
    const observe = await baselines.prepare(scope, serial, signal);
    phones.install(serial, installed);
    await observe(signal);
  }
  const cleanup = (scope = mina) => baselines.cleanup({ scope, deviceId: serial, locale: 'en' });
  const statusOf = async (item: string) => {
    const reply = await cleanup();
    return reply.ok ? reply.results.find((result) => result.item === item)?.status : reply.code;
  };
  return { ...temporary, baselines, cleanup, phones, runSession, statusOf, store, world };
}

const manual = (item: string) => ({
  ok: true,
  deviceId: serial,
  baseline: true,
  results: [{ item, status: 'MANUAL_CHECK_REQUIRED' }],
});

test('a clean-up removes what sessions of the account brought, and nothing before the first', async () => {
  const { cleanup, runSession, statusOf } = setUp();
  const nothing = { ok: true, deviceId: serial, baseline: false, results: [] };
  expect(await cleanup()).toEqual(nothing);
  await runSession();
  expect(await cleanup(seoyeon)).toEqual(nothing);
  // Another account found the helper there: for it, that is how the device was.
  await runSession(seoyeon);
  expect(await cleanup(seoyeon)).toMatchObject({
    results: expect.arrayContaining([{ item: helper.packageName, status: 'PRESERVED_ORIGINAL' }]),
  });
  expect(await statusOf(helper.packageName)).toBe('REMOVED');
});

test('a session begins and ends all the same while another program restarts adb', async () => {
  const { baselines, phones, statusOf } = setUp();
  phones.restartAdb();
  const observe = await baselines.prepare(mina, serial, signal);
  phones.install(serial, helper);
  phones.restartAdb();
  await observe(signal);
  expect(await statusOf(helper.packageName)).toBe('REMOVED');
});

test('a helper that somebody else put there stays', async () => {
  const { phones, runSession, statusOf } = setUp();
  await runSession();
  const foreign = { ...helper, versionCode: 72 };
  phones.install(serial, foreign);
  await runSession(mina, foreign);
  expect(await statusOf(helper.packageName)).toBe('PRESERVED_CHANGED');
});

test('a device is not touched while it is in use, kept by its user, or its user has left', async () => {
  const { cleanup, runSession, statusOf, world } = setUp();
  await runSession();
  const usual = { ...world };
  const refusal = (change: Partial<typeof world>) => {
    Object.assign(world, usual, change);
    return cleanup();
  };
  expect(await refusal({ isIdle: false })).toEqual({ ok: false, code: 'BUSY' });
  expect(await refusal({ accepts: false })).toEqual({ ok: false, code: 'CANCELLED' });
  expect(await refusal({ signedIn: [] })).toEqual({ ok: false, code: 'FAILED' });
  Object.assign(world, usual);
  expect(await statusOf(helper.packageName)).toBe('REMOVED');
  expect(await statusOf(helper.packageName)).toBe('ALREADY_CLEAN');
});

test('what cannot be taken back for certain is left to the user for good', async () => {
  const { cleanup, phones, runSession, world } = setUp();
  world.isAudited = false;
  await runSession();
  expect(await cleanup()).toEqual(manual('driver_policy'));
  world.isAudited = true;
  await runSession();
  expect(await cleanup()).toEqual(manual('driver_policy'));
  phones.write(serial, 'properties/ro.build.fingerprint', 'another/system');
  await runSession();
  expect(await cleanup()).toEqual(manual('device_identity'));
});

test('one piece of work at a time, and none without its notes', async () => {
  const { baselines, cleanup, keychain, runSession } = setUp();
  const running = runSession();
  await expect(baselines.prepare(mina, galaxy.serial, signal)).rejects.toThrow('BUSY');
  expect(await cleanup()).toEqual({ ok: false, code: 'BUSY' });
  await running;

  keychain.isUnlocked = false;
  await expect(runSession()).rejects.toThrow('STORAGE_UNAVAILABLE');
  expect(await cleanup()).toEqual({ ok: false, code: 'STORAGE_UNAVAILABLE' });
  keychain.isUnlocked = true;
});

test('the longest unused of a hundred devices gives way, but none with anything to clean up', async () => {
  const { cleanup, phones, runSession, store } = setUp();
  phones.install(serial, helper);
  await runSession(seoyeon);
  phones.uninstall(serial, helper.packageName);
  await runSession();
  type Note = { scope: { userId: string }; cleanedUp?: boolean };
  const read = () => (store.load() as { entries: Note[] }).entries;
  const [clean, used] = read();
  // As it was written before anybody noted clean-ups.
  delete used?.cleanedUp;
  const save = (notes: (Note | undefined)[]) => {
    const entries = notes.map((note, index) => ({ ...note, scope: { ...mina, userId: `user${index}` } }));
    store.save({ schemaVersion: 1, entries });
  };
  const users = () => read().map(({ scope }) => scope.userId);

  save([used, clean, clean, ...Array(97).fill(used)]);
  await runSession();
  expect(users()).toHaveLength(100);
  expect(users().slice(0, 3)).toEqual(['user0', 'user2', 'user3']);
  expect(users().at(-1)).toBe('mina');

  save(Array(100).fill(used));
  await expect(runSession()).rejects.toThrow('STORAGE_UNAVAILABLE');
  expect(await cleanup({ ...mina, userId: 'user7' })).toMatchObject({ ok: true });
  await runSession();
  expect(users()).not.toContain('user7');
});
