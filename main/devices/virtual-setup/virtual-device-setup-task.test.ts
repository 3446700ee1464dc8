import {
  existsSync,
  mkdirSync,
  mkdtempDisposableSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startRepository } from '../../../dev/devices/sdk/repository.ts';
import { VirtualDeviceSetupTask } from './virtual-device-setup-task.ts';

/** A computer with Java and nothing else, and a repository that it can install from. */
async function setUp() {
  const folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-'));
  onTestFinished(() => folder.remove());
  const javaHome = join(folder.path, 'java');
  mkdirSync(join(javaHome, 'bin'), { recursive: true });
  writeFileSync(join(javaHome, 'bin/java'), '');
  const sdk = join(folder.path, 'sdk');
  const repository = await startRepository();
  onTestFinished(() => repository.stop());
  const host = {
    platform: 'linux' as NodeJS.Platform,
    environment: { ANDROID_HOME: sdk, JAVA_HOME: javaHome } as NodeJS.ProcessEnv,
    homeFolder: folder.path,
  };
  const task = new VirtualDeviceSetupTask({
    repository: repository.address,
    readHost: () => host,
    architecture: 'x64',
  });
  return { host, repository, sdk, task, tools: () => readdirSync(join(sdk, 'cmdline-tools')) };
}

const phaseIs = (task: VirtualDeviceSetupTask, phase: string) =>
  vi.waitFor(() => expect(task.state.phase).toBe(phase));

/** Answers the licences one by one and tells what was asked. */
async function answerLicenses(task: VirtualDeviceSetupTask, ...answers: boolean[]): Promise<string[]> {
  const shown: string[] = [];
  for (const accepted of answers) {
    const { license, licenseId } = await vi.waitFor(() => {
      expect(task.state.license).not.toBeNull();
      return task.state;
    });
    shown.push(license ?? '');
    // Whoever answers twice has not read the next licence.
    task.answer(accepted, licenseId ?? '');
    task.answer(accepted, licenseId ?? '');
  }
  return shown;
}

test('a computer without an SDK gets an emulator once its user has accepted each licence', async () => {
  const { sdk, task, tools } = await setUp();
  expect(task.start('android')).toMatchObject({ phase: 'PREPARING', platform: 'android' });
  expect(() => task.start('ios')).toThrow('BUSY');
  const [first, second] = await answerLicenses(task, true, true);
  expect(first).toBe('Terms & conditions: this stand-in may be used for development.');
  expect(second).toMatch(/^License android-sdk-license:[^%]*Accept\? \(y\/N\):$/);
  await phaseIs(task, 'DONE');
  expect(readdirSync(join(sdk, 'avds'))).toEqual(['Vostrel_API_34_x86_64']);
  expect(tools()).toEqual(['vostrel']);

  // What is there is kept, and accepted licences are not asked about again.
  task.start('android');
  await phaseIs(task, 'DONE');
});

test('a licence that is declined ends the installation, and the next one asks again', async () => {
  const { task } = await setUp();
  for (const answers of [[false], [true, false], [false]]) {
    task.start('android');
    await answerLicenses(task, ...answers);
    await phaseIs(task, 'FAILED');
    expect(task.state).toMatchObject({ error: 'LICENSE_DECLINED', license: null, licenseId: null });
  }
});

test('a cancelled installation asks nothing more and makes room for the next', async () => {
  const { task } = await setUp();
  task.start('android');
  await phaseIs(task, 'LICENSE');
  task.answer(true, crypto.randomUUID());
  expect(task.state.phase).toBe('LICENSE');
  task.cancel();
  await phaseIs(task, 'CANCELLED');
  task.start('android');
  await answerLicenses(task, true);
  await phaseIs(task, 'LICENSE');
  task.cancel();
  await phaseIs(task, 'CANCELLED');
  expect(task.active).toBe(false);
});

test('an emulator whose creation was interrupted is created anew', async () => {
  const { sdk, task } = await setUp();
  const emulator = join(sdk, 'avds/Vostrel_API_34_x86_64');
  mkdirSync(join(sdk, 'avds'), { recursive: true });
  writeFileSync(emulator, '');
  task.start('android');
  await answerLicenses(task, true, true);
  await phaseIs(task, 'DONE');
  expect(readFileSync(emulator, 'utf8')).not.toBe('');
});

test('tools that were tampered with are not installed', async () => {
  const { repository, sdk, task, tools } = await setUp();
  const [name, archive] = [...repository.files][0] ?? [];
  if (!name || !archive) throw new Error('Nothing to tamper with');
  repository.files.set(name, Buffer.from(archive.toString('latin1').replace('bin', 'bad'), 'latin1'));
  task.start('android');
  await answerLicenses(task, true);
  await phaseIs(task, 'FAILED');
  expect(task.state.error).toBe('INSTALL_FAILED');
  expect(existsSync(sdk)).toBe(false);

  repository.files.set(name, archive);
  mkdirSync(join(sdk, 'cmdline-tools/vostrel-left-by-a-killed-application'), { recursive: true });
  task.start('android');
  await answerLicenses(task, true, true);
  await phaseIs(task, 'DONE');
  expect(tools()).toEqual(['vostrel']);
});

test('a Java that is too old for the tools is passed over', async () => {
  const { host, task } = await setUp();
  const { JAVA_HOME = '' } = host.environment;
  const addJava = (home: string, version: string) => {
    mkdirSync(join(home, 'bin'), { recursive: true });
    writeFileSync(join(home, 'bin/java'), '');
    writeFileSync(join(home, 'release'), `IMPLEMENTOR="Debian"\nJAVA_VERSION="${version}"\n`);
  };
  for (const version of ['1.8.0_392', '11.0.21']) {
    addJava(JAVA_HOME, version);
    task.start('android');
    await phaseIs(task, 'FAILED');
    expect(task.state.error).toBe('JAVA_REQUIRED');
  }
  // What Linux has installed is a link.
  const installed = join(host.homeFolder, 'jvm/java-17');
  addJava(installed, '17.0.9');
  const programs = join(host.homeFolder, 'programs');
  mkdirSync(programs);
  symlinkSync(join(installed, 'bin/java'), join(programs, 'java'));
  host.environment.PATH = programs;
  task.start('android');
  await phaseIs(task, 'LICENSE');
  task.cancel();
  await phaseIs(task, 'CANCELLED');
});

test.each([
  ['Windows', 'win32', 'android', 'UNSUPPORTED_HOST'],
  ['an iPhone without a Mac', 'linux', 'ios', 'UNSUPPORTED_HOST'],
  ['a Mac without Xcode', 'darwin', 'ios', 'XCODE_REQUIRED'],
  ['a computer without Java', 'linux', 'android', 'JAVA_REQUIRED'],
] as const)('%s is told what is missing', async (_case, platform, target, error) => {
  const { host, task } = await setUp();
  host.platform = platform;
  host.environment.JAVA_HOME = '';
  task.start(target);
  await phaseIs(task, 'FAILED');
  expect(task.state.error).toBe(error);
});
