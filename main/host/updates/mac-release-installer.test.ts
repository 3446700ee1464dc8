import { spawn } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { zip } from '../../../dev/common/zip.ts';
import { certificateIn } from '../../../dev/service/object-store/certificate.ts';
import { trustCertificate } from '../../../dev/service/trust.ts';
import { setUpMac } from './mac.fixture.ts';
import { MacReleaseInstaller } from './mac-release-installer.ts';
import { type ReleaseServer, startReleaseServer } from './release-server.fixture.ts';

const certificateFolder = mkdtempSync(join(tmpdir(), 'vostrel-releases-'));
const certificate = certificateIn(certificateFolder, 'localhost');
let server: ReleaseServer;
beforeAll(async () => {
  trustCertificate(certificate.cert);
  server = await startReleaseServer(certificate);
});
afterAll(() => {
  server.stop();
  rmSync(certificateFolder, { recursive: true });
});

function setUp() {
  const mac = setUpMac();
  const options = {
    version: '1.0.0',
    arch: 'x64',
    executable: join(mac.installed, 'Contents/MacOS/Vostrel'),
    userData: mac.userData,
    readPackageDescription: (): unknown => ({ vostrelUpdate: server.configuration }),
    quit: () => {},
    tools: mac.tools,
  };
  return { mac, options, installer: new MacReleaseInstaller(options) };
}

test('finds a newer release that is signed for this build, and refuses every other', async () => {
  const { installer, options } = setUp();
  const { origin } = server.configuration;
  const release = (changes?: object) => server.release(Buffer.from('archive'), changes);
  const check = (envelope: unknown) => {
    server.serve(envelope);
    return installer.check();
  };
  await expect(installer.check()).rejects.toThrow('UPDATE_CHECK_FAILED');
  expect(await check(release())).toMatchObject({ version: '2.0.0' });
  expect(await check(release({ version: '1.0.0' }))).toBeUndefined();
  await expect(installer.download(() => {})).rejects.toThrow('UPDATE_NOT_AVAILABLE');

  const { payload } = release({ version: '3.0.0' });
  await expect(check({ ...release(), payload })).rejects.toThrow('UPDATE_SIGNATURE_INVALID');
  await expect(check({ ...release(), comment: '' })).rejects.toThrow('comment');
  // A text of so many characters is two bytes longer as JSON.
  await expect(check('x'.repeat(32_766))).rejects.toThrow('expected object');
  await expect(check('x'.repeat(32_767))).rejects.toThrow('UPDATE_MANIFEST_TOO_LARGE');

  const elsewhere = ['https://example.com/update.zip', `${origin}/update.zip?a`, `${origin}/update.dmg`];
  for (const changes of [
    { channel: 'development' },
    { arch: 'arm64' },
    ...elsewhere.map((url) => ({ url })),
  ]) {
    await expect(check(release(changes)), JSON.stringify(changes)).rejects.toThrow('UPDATE_TARGET_INVALID');
  }

  server.serve(release());
  const ofOtherKind = generateKeyPairSync('ec', { namedCurve: 'P-256' }).publicKey;
  const publicKey = ofOtherKind.export({ type: 'spki', format: 'pem' });
  for (const [change, code] of [
    [{ publicKey }, 'UPDATE_SIGNATURE_INVALID'],
    [{ origin: origin.replace('https', 'http') }, 'UPDATE_CONFIGURATION_INVALID'],
    [{ origin: `${origin}/` }, 'UPDATE_CONFIGURATION_INVALID'],
    [{ channel: 'beta' }, 'UPDATE_CONFIGURATION_INVALID'],
  ] as const) {
    const readPackageDescription = () => ({ vostrelUpdate: { ...server.configuration, ...change } });
    const other = new MacReleaseInstaller({ ...options, readPackageDescription });
    await expect(other.check(), code).rejects.toThrow(code);
  }
});

test('an archive that is not exactly our application leaves nothing behind', async () => {
  const { installer, mac } = setUp();
  const bundle = (change: (path: string) => void = () => {}) =>
    mac.pack((path) => {
      mac.makeBundle(path, '2.0.0');
      change(path);
    });
  const whole = bundle();
  const refused: [string, Buffer, object?][] = [
    ['UPDATE_SIZE_INVALID', whole, { size: whole.length - 1 }],
    ['UPDATE_CHECKSUM_INVALID', whole, { size: whole.length + 1 }],
    ['UPDATE_CHECKSUM_INVALID', whole, { sha256: '0'.repeat(64) }],
    ['UPDATE_DOWNLOAD_FAILED', whole, { url: `${server.configuration.origin}/absent.zip` }],
    ['UPDATE_ARCHIVE_INVALID', zip({ 'Vostrel.app/a': '', 'Vostrel.app/../../evil': '' })],
    ['UPDATE_ARCHIVE_INVALID', zip({ 'Vostrel.app/a': '', 'Other.app/a': '' })],
    ['UPDATE_LINK_INVALID', bundle((path) => symlinkSync(mac.userData, join(path, 'Contents/link')))],
    ['UPDATE_LINK_INVALID', bundle((path) => symlinkSync('absent', join(path, 'Contents/link')))],
    ['UPDATE_BUNDLE_INVALID', whole, { version: '2.0.1' }],
    ['codesign', bundle((path) => writeFileSync(join(path, 'Contents/CodeSignature'), 'broken'))],
    ['EACCES', bundle((path) => chmodSync(join(path, 'Contents/MacOS/Vostrel'), 0o644))],
  ];
  for (const [reason, archive, changes] of refused) {
    server.serveArchive(archive);
    server.serve(server.release(archive, changes));
    await installer.check();
    await expect(
      installer.download(() => {}),
      reason,
    ).rejects.toThrow(reason);
    await expect(installer.install()).rejects.toThrow('UPDATE_NOT_DOWNLOADED');
    expect([mac.applications(), mac.installedVersion()]).toEqual([['Vostrel.app'], '1.0.0']);
  }
  expect(existsSync(join(mac.userData, 'updates'))).toBe(false);
});

test('an application that cannot be replaced where it runs refuses the download', async () => {
  const { options } = setUp();
  server.serve(server.release(Buffer.from('archive')));
  for (const bundle of ['/Volumes/Vostrel/Vostrel.app', '/x/AppTranslocation/y/Vostrel.app', '/x/Copy.app']) {
    const installer = new MacReleaseInstaller({ ...options, executable: `${bundle}/Contents/MacOS/Vostrel` });
    await installer.check();
    expect(await installer.canInstall()).toBe(false);
    await expect(installer.download(() => {})).rejects.toThrow('UPDATE_INSTALL_LOCATION_INVALID');
  }
});

// Nothing is closed to root.
test.skipIf(process.getuid?.() === 0)('an application of another account cannot be replaced', async () => {
  const { installer, mac } = setUp();
  expect(await installer.canInstall()).toBe(true);
  chmodSync(mac.installed, 0o555);
  expect(await installer.canInstall()).toBe(false);
});

test.each([
  ['is killed at unzip', 'unzip', '1.0.0'],
  ['is killed at ditto', 'ditto', '1.0.0'],
  ['is killed at plutil', 'plutil', '1.0.0'],
  ['is killed at codesign', 'codesign', '1.0.0'],
  ['is killed at the hand-over', 'bash', '2.0.0'],
  ['quits', undefined, '2.0.0'],
] as const)(
  'an application that %s during its update leaves a whole version',
  async (_, killedAt, version) => {
    const { mac, options } = setUp();
    const archive = mac.pack((path) => mac.makeBundle(path, '2.0.0', mac.acknowledge('2.0.0')));
    server.serveArchive(archive);
    server.serve(server.release(archive));
    const tools = { ...mac.tools };
    if (killedAt) tools[killedAt] = mac.tool('killing', `kill -9 $PPID; exec ${tools[killedAt]} "$@"`);

    const program = fileURLToPath(new URL('./updating-version.fixture.ts', import.meta.url));
    const { configuration } = server;
    const old = spawn(process.execPath, [program, JSON.stringify({ ...options, tools, configuration })], {
      env: { ...process.env, NODE_EXTRA_CA_CERTS: certificate.file },
      stdio: ['ignore', 'ignore', 'inherit'],
    });
    await once(old, 'exit');
    if (version === '2.0.0') {
      await vi.waitFor(() => expect(mac.acknowledgements()).toBe(1));
      expect(mac.starts()).toEqual(['started 2.0.0']);
    }
    expect(mac.installedVersion()).toBe(version);
  },
);
