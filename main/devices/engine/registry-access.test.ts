import { once } from 'node:events';
import { chmodSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { type AddressInfo, connect } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { certificateIn } from '../../../dev/service/object-store/certificate.ts';
import { openTemporaryFolder } from '../../core/storage/temporary-folder.fixture.ts';
import { locateEngineFiles } from './engine-files.ts';
import { SetupCommands } from './setup-commands.ts';

const registryHost = 'registry.vostrel.test';

/** A registry that only the company's proxy leads to, with a certificate that only the system knows. */
async function openCompany(folder: string) {
  const certificate = certificateIn(folder, registryHost);
  const listen = async (server: Server) => {
    await once(server.listen(0, '127.0.0.1'), 'listening');
    onTestFinished(() => void server.close());
    return (server.address() as AddressInfo).port;
  };
  const description = {
    name: 'appium',
    'dist-tags': { latest: '3.9.0' },
    versions: { '3.9.0': { version: '3.9.0' } },
  };
  const registry = await listen(
    createSecureServer(certificate, (_request, response) => response.end(JSON.stringify(description))),
  );
  const asked: string[] = [];
  const proxy = createServer().on('connect', (request, socket) => {
    asked.push(request.url ?? '');
    const upstream = connect(registry, '127.0.0.1', () => {
      socket.write('HTTP/1.1 200 OK\r\n\r\n');
      upstream.pipe(socket).pipe(upstream);
    });
    for (const end of [socket, upstream]) end.on('error', () => upstream.destroy());
  });
  return { asked, certificate, proxy: `127.0.0.1:${await listen(proxy)}` };
}

// Elsewhere the system's certificates are not in a file that a test can name.
test.runIf(process.platform === 'linux').each([
  ['that reads the system’s certificates', ''],
  [
    'that has to be given them',
    'if [ "$1" = --version ]; then echo v22.18.0; exit; fi; unset NODE_USE_SYSTEM_CA',
  ],
])('a company’s network lets out an npm on a Node.js %s', async (_which, habits) => {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  const { asked, certificate, proxy } = await openCompany(folder.path);
  const node = join(folder.path, 'node');
  writeFileSync(node, `#!/bin/sh\n${habits}\nexec ${process.execPath} "$@"\n`);
  chmodSync(node, 0o755);
  const environment = {
    PATH: `${folder.path}:${process.env.PATH}`,
    SSL_CERT_FILE: certificate.file,
    npm_config_registry: `https://${registryHost}/npm/`,
    npm_config_cache: join(folder.path, 'cache'),
    npm_config_globalconfig: join(folder.path, 'no-global'),
    npm_config_userconfig: join(folder.path, 'no-user'),
  };
  const routes: string[] = [];
  const commands = new SetupCommands({
    files: locateEngineFiles(join(folder.path, 'engine')),
    readHost: () => ({ platform: 'linux', environment, homeFolder: folder.path }),
    signal: new AbortController().signal,
    network: {
      findRoute: async (address) => {
        routes.push(address);
        return `PROXY ${proxy};DIRECT`;
      },
      readCertificates: () => [certificate.cert],
    },
  });
  const view = (name: string, downloads = true) =>
    commands.run('npm', ['view', name, 'version', '--fetch-retries=0'], {
      stage: 'ENGINE',
      failure: 'ENGINE_INSTALL_FAILED',
      downloads,
    });
  await expect(view('appium', false)).rejects.toMatchObject({ code: 'NETWORK_UNAVAILABLE' });
  for (const name of ['appium', 'appium-uiautomator2-driver']) expect(await view(name)).toBe('3.9.0\n');
  expect(new Set(routes)).toEqual(new Set([`https://${registryHost}`]));
  expect(new Set(asked)).toEqual(new Set([`${registryHost}:443`]));
});
