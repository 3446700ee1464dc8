import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';

/** The update server over HTTPS on the loopback address, with the key that signs its releases. */
export async function startReleaseServer(certificate: { key: string; cert: string }) {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  const files = new Map<string, string | Buffer>();
  const server = createServer(certificate, ({ url = '' }, response) => {
    const content = files.get(url);
    response.writeHead(content === undefined ? 404 : 200).end(content);
  });
  server.listen(0, 'localhost');
  await once(server, 'listening');
  const origin = `https://localhost:${(server.address() as AddressInfo).port}`;
  const address = '/desktop/updates/stable/mac-x64/release.json';

  return {
    configuration: {
      origin,
      channel: 'stable',
      publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    },
    serve: (envelope: unknown) => files.set(address, JSON.stringify(envelope)),
    serveArchive: (archive: Buffer) => files.set('/update.zip', archive),
    /** A release as the publisher makes it; `changes` are signed with it. */
    release(archive: Buffer, changes: object = {}) {
      const payload = JSON.stringify({
        schemaVersion: 1,
        version: '2.0.0',
        channel: 'stable',
        platform: 'mac',
        arch: 'x64',
        url: `${origin}/update.zip`,
        size: archive.length,
        sha256: createHash('sha256').update(archive).digest('hex'),
        ...changes,
      });
      return { payload, signature: sign(null, Buffer.from(payload), privateKey).toString('base64') };
    },
    stop() {
      server.close();
      server.closeAllConnections();
    },
  };
}
export type ReleaseServer = Awaited<ReturnType<typeof startReleaseServer>>;
