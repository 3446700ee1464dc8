import { createHash, sign } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { type ReleaseManifest, verifyReleaseEnvelope } from '../../main/host/updates/release-manifest.ts';
import type { UpdateConfiguration } from '../../main/host/updates/update-configuration.ts';
import { releaseFolder } from './release-settings.ts';

type MacRelease = Pick<ReleaseManifest, 'version' | 'arch'> & {
  archive: string;
  update: UpdateConfiguration;
  privateKey: string;
};

/** Writes beside an archive the signed file by which installed applications find it, once they would accept it. */
export function describeMacRelease({ version, arch, archive, update, privateKey }: MacRelease): void {
  const content = readFileSync(archive);
  const manifest: ReleaseManifest = {
    schemaVersion: 1,
    version,
    channel: update.channel,
    platform: 'mac',
    arch,
    url: `${releaseFolder(update)}/mac-${arch}/${basename(archive)}`,
    size: content.length,
    sha256: createHash('sha256').update(content).digest('hex'),
  };
  const payload = JSON.stringify(manifest);
  const signature = sign(null, Buffer.from(payload), privateKey).toString('base64');
  verifyReleaseEnvelope({ payload, signature }, { ...update, arch });
  writeFileSync(join(dirname(archive), 'release.json'), JSON.stringify({ payload, signature }));
}
