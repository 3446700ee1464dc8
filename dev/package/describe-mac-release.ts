import { createHash, sign } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ReleaseManifest, verifyReleaseEnvelope } from '../../main/host/updates/release-manifest.ts';
import type { UpdateConfiguration } from '../../main/host/updates/update-configuration.ts';
import { releaseFolder } from './release-settings.ts';

type MacRelease = {
  version: string;
  /** Lies in the folder `mac` of the packages, and its name ends with the kind of processor. */
  archive: string;
  packages: string;
  update: UpdateConfiguration;
  privateKey: string;
};

/** Writes the signed file by which installed applications find an archive, once they would accept it. */
export function describeMacRelease({ version, archive, packages, update, privateKey }: MacRelease): void {
  const arch = ReleaseManifest.shape.arch.parse(basename(archive, '.zip').split('-').at(-1));
  const content = readFileSync(archive);
  const payload = JSON.stringify({
    schemaVersion: 1,
    version,
    channel: update.channel,
    platform: 'mac',
    arch,
    url: `${releaseFolder(update)}/mac/${basename(archive)}`,
    size: content.length,
    sha256: createHash('sha256').update(content).digest('hex'),
  } satisfies ReleaseManifest);
  const signature = sign(null, Buffer.from(payload), privateKey).toString('base64');
  verifyReleaseEnvelope({ payload, signature }, { ...update, arch });

  const folder = join(packages, `mac-${arch}`);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'release.json'), JSON.stringify({ payload, signature }));
}
