import { createPublicKey, verify } from 'node:crypto';
import { z } from 'zod';
import { Sha256Hex } from '../../../shared/contracts/primitives.ts';
import { ReleaseChannel, type UpdateConfiguration } from './update-configuration.ts';
import { UpdateError } from './update-error.ts';

const plainVersion = /^\d+\.\d+\.\d+$/;

/** The whole content of `release.json`: the manifest's text, and the signature of exactly this text. */
const SignedReleaseEnvelope = z.strictObject({
  payload: z.string().min(1).max(16_384),
  signature: z
    .string()
    .max(128)
    .regex(/^[A-Za-z0-9+/]+={0,2}$/),
});

export const ReleaseManifest = z.strictObject({
  schemaVersion: z.literal(1),
  version: z.string().regex(plainVersion),
  channel: ReleaseChannel,
  platform: z.literal('mac'),
  arch: z.enum(['arm64', 'x64']),
  url: z.url(),
  size: z.int().min(1).max(2_147_483_648),
  sha256: Sha256Hex,
});
export type ReleaseManifest = z.infer<typeof ReleaseManifest>;

type ExpectedRelease = UpdateConfiguration & { arch: string };

/** The manifest, once it is certain that we signed it and that it is meant for this build. */
export function verifyReleaseEnvelope(value: unknown, expected: ExpectedRelease): ReleaseManifest {
  const { payload, signature } = SignedReleaseEnvelope.parse(value);
  if (!isSigned(payload, signature, expected.publicKey)) throw new UpdateError('UPDATE_SIGNATURE_INVALID');
  const manifest = ReleaseManifest.parse(JSON.parse(payload));
  const isForThisBuild =
    manifest.channel === expected.channel &&
    manifest.arch === expected.arch &&
    isArchiveAddress(new URL(manifest.url), expected.origin);
  if (!isForThisBuild) throw new UpdateError('UPDATE_TARGET_INVALID');
  return manifest;
}

function isSigned(payload: string, signature: string, publicKey: string): boolean {
  try {
    const key = createPublicKey(publicKey);
    return (
      key.asymmetricKeyType === 'ed25519' &&
      verify(null, Buffer.from(payload), key, Buffer.from(signature, 'base64'))
    );
  } catch {
    return false;
  }
}

function isArchiveAddress(url: URL, origin: string): boolean {
  const hasExtras = url.username || url.password || url.search || url.hash;
  return url.origin === origin && !hasExtras && url.pathname.endsWith('.zip');
}

/** Compares x.y.z by numbers; beside a version of another form nothing counts as newer. */
export function isNewerVersion(version: string, than: string): boolean {
  if (!plainVersion.test(version) || !plainVersion.test(than)) return false;
  const others = than.split('.').map(BigInt);
  const differences = version.split('.').map((number, index) => BigInt(number) - (others[index] ?? 0n));
  return (differences.find((difference) => difference !== 0n) ?? 0n) > 0n;
}
