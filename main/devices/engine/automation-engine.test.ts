/*
 * Runs the real engine class against a temporary folder, a free port and a scripted npm, and
 * checks installation, repair, start and end of the server. Each test builds its own computer with
 * setUp and may change its environment, programs or files between calls. A second engine opened on
 * the same folder and port stands for the next start of the application.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempDisposableSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { takePort } from '../../../dev/test/take-port.ts';
import { AutomationEngine } from './automation-engine.ts';

/** A computer with Node.js and a scripted npm, on which nothing is installed. */
async function setUp() {
  const folder = mkdtempDisposableSync(join(tmpdir(), 'vostrel-'));
  onTestFinished(() => folder.remove());
  const programs = join(folder.path, 'bin');
  mkdirSync(programs);
  const addProgram = (name: string, script: string) =>
    writeFileSync(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  // The Node.js that runs the tests, linked into the test's own folder so that a test can take it
  // away.
  symlinkSync(process.execPath, join(programs, 'node'));
  addProgram(
    'npm',
    `exec node ${join(import.meta.dirname, '../../../dev/devices/installable-engine/npm.ts')} "$@"`,
  );

  // The test's folder comes first, so that its npm wins over an installed one. The engine is
  // handed this same object whenever it reads the host, so a later change here reaches it.
  const environment: NodeJS.ProcessEnv = { PATH: `${programs}:/usr/bin:/bin`, NODE_ENV: 'production' };
  const host = { platform: 'linux' as NodeJS.Platform, environment, homeFolder: folder.path };
  const root = join(folder.path, 'engine');
  const port = await takePort();
  // Every engine is stopped when its test finishes, even after a failed expectation, so that no
  // server stays behind on the port.
  const open = () => {
    const engine = new AutomationEngine({ root, port, readHost: () => host });
    onTestFinished(() => engine.stop());
    return engine;
  };
  return { addProgram, environment, host, open, port, programs, root };
}

const driverFolder = 'drivers/node_modules/appium-uiautomator2-driver';

test('a computer without an engine gets one, and the next start only starts it', async () => {
  const { host, open, port, root } = await setUp();
  const engine = open();
  await expect(engine.ensure('android', false)).rejects.toMatchObject({
    code: 'INSTALL_REQUIRED',
    stage: 'ENGINE',
  });
  // Without arguments this means Android with installing allowed, so the second call is equal and
  // joins it. The third differs in allowInstall and is turned away while the first is still
  // running.
  const first = engine.ensure();
  const joined = engine.ensure('android', true);
  await expect(engine.ensure('android', false)).rejects.toMatchObject({ code: 'BUSY', stage: undefined });
  await Promise.all([first, joined]);
  expect(await engine.driverInstalled('android')).toBe(true);
  expect(await engine.hasAuditedAndroidCleanupDriver()).toBe(true);

  // On Linux, iOS would be refused before anything else. As a Mac, the call gets as far as the
  // running server, which lacks the iOS driver and would not notice a new one.
  host.platform = 'darwin';
  await expect(engine.ensure('ios')).rejects.toMatchObject({ code: 'ENGINE_RESTART_REQUIRED' });
  // Another engine did not start the server that it finds.
  expect(await open().hasAuditedAndroidCleanupDriver()).toBe(false);

  engine.stop();
  // Stopping does not wait for the server to end, so the test polls until nothing answers on the
  // port.
  await vi.waitFor(() => expect(fetch(`http://127.0.0.1:${port}/status`)).rejects.toThrow());
  const next = open();
  await next.ensure('android', false);
  // One patch version above the audited 8.7.3 is enough to lose the confirmation.
  writeFileSync(join(root, driverFolder, 'package.json'), '{"main":"index.js","version":"8.7.4"}');
  expect(await next.hasAuditedAndroidCleanupDriver()).toBe(false);
});

test('after an installation that failed half-way the next one succeeds', async () => {
  const { environment, open } = await setUp();
  // A full disk is none of the failures that are recognised by their text, so the code is the
  // general one of the installation step.
  environment.NPM_FAULT = 'npm error nospc ENOSPC: no space left on device';
  const engine = open();
  await expect(engine.ensure()).rejects.toMatchObject({ code: 'ENGINE_INSTALL_FAILED', stage: 'ENGINE' });
  // What the failed attempt left behind must not pass for an installed engine.
  await expect(engine.ensure('android', false)).rejects.toMatchObject({ code: 'INSTALL_REQUIRED' });
  environment.NPM_FAULT = '';
  await engine.ensure();
});

test('a quit in the midst of an installation ends npm with all that it started', async () => {
  const { environment, open, root } = await setUp();
  environment.NPM_HANGS = 'yes';
  const engine = open();
  const installing = engine.ensure();
  // Waits until npm has written its first package, so that the stop falls in the middle of the
  // installation and not before it.
  await vi.waitFor(() => expect(existsSync(join(root, 'node_modules/appium/package.json'))).toBe(true));
  engine.stop();
  await expect(installing).rejects.toMatchObject({ code: 'ENGINE_INSTALL_FAILED' });
});

test('the server ends with an application that is killed', async () => {
  const { host, port, root } = await setUp();
  const module = JSON.stringify(join(import.meta.dirname, 'automation-engine.ts'));
  const options = JSON.stringify({ root, port });
  // The engine runs in a process of its own, since the test must kill the application without
  // ending itself. The interval keeps that process alive after "ready", so that only the kill can
  // end it.
  const application = spawn(process.execPath, [
    ...['--input-type=module', '--eval'],
    `import { AutomationEngine } from ${module};
     const readHost = () => (${JSON.stringify(host)});
     await new AutomationEngine({ ...${options}, readHost }).ensure();
     console.log('ready');
     setInterval(() => {}, 1000);`,
  ]);
  await once(application.stdout, 'data');
  // SIGKILL cannot be caught, so no clean-up code of the application runs and the server has to
  // end without being told.
  application.kill('SIGKILL');
  await vi.waitFor(() => expect(fetch(`http://127.0.0.1:${port}/status`)).rejects.toThrow());
});

test('the server obeys programs of this computer, and no page of a web site', async () => {
  const { open, port } = await setUp();
  await open().ensure();
  const statusFor = async (headers: Record<string, string>) => {
    const [response] = await once(get({ host: '127.0.0.1', port, path: '/status', headers }), 'response');
    // The body is not needed, but has to be drained to free the connection.
    response.resume();
    return response.statusCode;
  };
  expect(await statusFor({})).toBe(200);
  expect(await statusFor({ host: `localhost:${port}` })).toBe(200);
  // The Host header is correct here, so the Origin header alone leads to the refusal.
  expect(await statusFor({ origin: 'https://elsewhere.example' })).toBe(403);
  // The name of a site can be made to lead here.
  expect(await statusFor({ host: `elsewhere.example:${port}` })).toBe(403);
});

test('an engine that lost its files is installed anew, but only where that is allowed', async () => {
  const { open, port, root } = await setUp();
  const first = open();
  await first.ensure();
  first.stop();
  await vi.waitFor(() => expect(fetch(`http://127.0.0.1:${port}/status`)).rejects.toThrow());
  const entry = join(root, 'node_modules/appium/index.js');
  // One entry asks for a module that is not there, the other is cut off in mid-statement. In both
  // cases the entry file still exists, so the damage only shows when the server is started.
  for (const damage of [`require('./gone')`, 'module.exports = {']) {
    writeFileSync(entry, damage);
    const engine = open();
    await expect(engine.ensure('android', false)).rejects.toMatchObject({ code: 'INSTALL_REQUIRED' });
    await engine.ensure();
    engine.stop();
    await vi.waitFor(() => expect(fetch(`http://127.0.0.1:${port}/status`)).rejects.toThrow());
  }
});

test('a driver that lost its files is repaired, if its version is known', async () => {
  const { open, port, root } = await setUp();
  const engine = open();
  await engine.ensure();
  const entry = join(root, driverFolder, 'index.js');
  expect(await engine.driverInstalled('android')).toBe(true);
  rmSync(entry);
  expect(await engine.driverInstalled('android')).toBe(false);
  engine.stop();
  await vi.waitFor(() => expect(fetch(`http://127.0.0.1:${port}/status`)).rejects.toThrow());
  const next = open();
  const list = (version: string) =>
    writeFileSync(join(root, 'drivers/listed-drivers.json'), JSON.stringify({ uiautomator2: { version } }));
  // "latest" names no exact version to restore, so the repair fails and the file stays missing.
  // With 8.7.3 listed, the same call succeeds.
  list('latest');
  await expect(next.ensure()).rejects.toMatchObject({ code: 'DRIVER_INSTALL_FAILED', stage: 'DRIVER' });
  expect(existsSync(entry)).toBe(false);
  list('8.7.3');
  await next.ensure();
});

test('a foreign program on the port is told apart from the server', async () => {
  const { open, port } = await setUp();
  // Answers 200 to whatever it is sent, so a successful status alone cannot prove that the
  // automation server is there.
  const foreign = createServer((socket) => socket.end('HTTP/1.1 200 OK\r\n\r\nhello')).listen(
    port,
    '127.0.0.1',
  );
  await once(foreign, 'listening');
  onTestFinished(() => void foreign.close());
  await expect(open().ensure()).rejects.toMatchObject({ code: 'PORT_IN_USE', stage: 'START' });
});

test('a computer without the right Node.js and npm is told what it lacks', async () => {
  // The faults build on each other in the reverse order of the checks: npm's version, no npm, no
  // Node.js, then an old Node.js. The last two are reported although npm is missing as well,
  // because Node.js is checked first.
  const { addProgram, environment, open, programs } = await setUp();
  const engine = open();
  const fault = (platform: 'android' | 'ios' = 'android') =>
    engine.ensure(platform).catch((error) => error.code);
  expect(await fault('ios')).toBe('PLATFORM_UNSUPPORTED');
  environment.NPM_VERSION = '9.8.1';
  expect(await fault()).toBe('NPM_UNSUPPORTED');
  // Leaves out the system folders, where a real npm or Node.js might be found.
  environment.PATH = programs;
  rmSync(join(programs, 'npm'));
  expect(await fault()).toBe('NPM_REQUIRED');
  rmSync(join(programs, 'node'));
  expect(await fault()).toBe('NODE_REQUIRED');
  addProgram('node', 'echo v20.18.0');
  expect(await fault()).toBe('NODE_UNSUPPORTED');
});
