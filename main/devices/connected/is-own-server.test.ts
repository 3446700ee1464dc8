import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { isOwnServer } from './is-own-server.ts';

test.skipIf(process.platform !== 'linux')('a server of this user is found at its port', async () => {
  const server = createServer();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  expect(await isOwnServer(`http://127.0.0.1:${port}`)).toBe(true);
  // With no listener at the port there is no owner to compare, and that must count as no.
  expect(await isOwnServer('http://127.0.0.1:1')).toBe(false);
});

test.each([
  ['darwin', '/usr/sbin/lsof', '-iTCP:4723'],
  ['win32', 'powershell.exe', '-LocalPort 4723'],
] as const)('on %s the system is asked', async (platform, program, port) => {
  const asked: string[] = [];
  // Records each command line before answering, so the test can check program and port without
  // running either tool.
  const answer = (text: string) => async (name: string, args: readonly string[]) => {
    asked.push([name, ...args].join(' '));
    return text;
  };
  const address = 'http://127.0.0.1:4723';
  expect(await isOwnServer(address, platform, answer('4711\n'))).toBe(true);
  expect(await isOwnServer(address, platform, answer(''))).toBe(false);
  // A tool that can't be run gives the same answer as one that finds nothing.
  expect(await isOwnServer(address, platform, () => Promise.reject(new Error('No lsof')))).toBe(false);
  expect(asked[0]).toContain(program);
  expect(asked[0]).toContain(port);
});
