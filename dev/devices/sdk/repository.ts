import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { zip } from '../../common/zip.ts';

const archiveName = 'commandlinetools-stand-in.zip';

export type Repository = {
  address: string;
  /** What it serves; a test may put something else in a file's place. */
  files: Map<string, Buffer>;
  stop: () => Promise<void>;
};

/** Distributes the stand-ins for the Android SDK's command-line tools as the real ones are. */
export async function startRepository(): Promise<Repository> {
  const archive = packTools();
  const files = new Map([
    [archiveName, archive],
    ['repository2-3.xml', Buffer.from(describe(archive))],
  ]);
  const server = createServer(({ url = '/' }, response) => {
    const file = files.get(url.slice(1));
    response.writeHead(file ? 200 : 404).end(file);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    files,
    async stop() {
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
    },
  };
}

function packTools(): Buffer {
  const read = (name: string) => readFileSync(join(import.meta.dirname, 'command-line-tools', name));
  return zip({
    'cmdline-tools/bin/sdkmanager': read('sdkmanager'),
    'cmdline-tools/bin/avdmanager': read('avdmanager'),
    'cmdline-tools/lib/emulator': read('emulator'),
  });
}

function describe(archive: Buffer): string {
  const archives = ['linux', 'macosx'].map(
    (hostOs) => `<archive>
        <complete>
          <size>${archive.length}</size>
          <checksum type="sha1">${createHash('sha1').update(archive).digest('hex')}</checksum>
          <url>${archiveName}</url>
        </complete>
        <host-os>${hostOs}</host-os>
      </archive>`,
  );
  return `<?xml version="1.0" encoding="UTF-8"?>
<sdk:sdk-repository xmlns:sdk="http://schemas.android.com/sdk/android/repo/repository2/03">
  <license id="android-sdk-license" type="text">
    Terms &amp; conditions: this stand-in may be used for development.
  </license>
  <remotePackage path="cmdline-tools;latest">
    <archives>
      ${archives.join('\n      ')}
    </archives>
  </remotePackage>
</sdk:sdk-repository>`;
}
