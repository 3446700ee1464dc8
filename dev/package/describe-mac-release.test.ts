import { generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { describeMacRelease } from './describe-mac-release.ts';
import { readReleaseSettings } from './release-settings.ts';

const pem = () =>
  generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });

test('a Mac release is described only with the key that the packages know', () => {
  const packages = mkdtempSync(join(tmpdir(), 'vostrel-release-'));
  onTestFinished(() => rmSync(packages, { recursive: true }));
  const archive = join(packages, 'Vostrel-1.2.0-arm64.zip');
  writeFileSync(archive, 'zipped');
  const { publicKey, privateKey } = pem();
  const { vostrelUpdate: update } = readReleaseSettings({
    VOSTREL_UPDATE_ORIGIN: 'https://updates.vostrel.example',
    VOSTREL_UPDATE_PUBLIC_KEY: publicKey,
  });
  if (!update) throw new Error('The settings name an update server');
  const release = { version: '1.2.0', archive, packages, update };
  const description = join(packages, 'mac-arm64/release.json');

  const withOtherKey = { ...release, privateKey: pem().privateKey };
  expect(() => describeMacRelease(withOtherKey)).toThrow('UPDATE_SIGNATURE_INVALID');
  expect(existsSync(description)).toBe(false);

  describeMacRelease({ ...release, privateKey });
  expect(JSON.parse(JSON.parse(readFileSync(description, 'utf8')).payload)).toMatchObject({
    url: 'https://updates.vostrel.example/desktop/updates/development/mac/Vostrel-1.2.0-arm64.zip',
    size: 6,
  });
});
