import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { osCipher } from './os-cipher.ts';
import type { SecureFolder } from './secure-json-store.ts';

/** A folder of its own whose keychain can be locked, for tests. */
export function openTemporaryFolder() {
  const keychain = { isUnlocked: true, backend: 'gnome_libsecret' };
  const cipher = osCipher(
    {
      isEncryptionAvailable: () => keychain.isUnlocked,
      getSelectedStorageBackend: () => keychain.backend,
      encryptString: (text) => Buffer.from(`locked:${Buffer.from(text).toString('hex')}`),
      decryptString(bytes) {
        const [, hex] = /^locked:([0-9a-f]*)$/.exec(bytes.toString()) ?? [];
        if (hex === undefined) throw new Error('Foreign ciphertext');
        return Buffer.from(hex, 'hex').toString();
      },
    },
    'linux',
  );
  const path = mkdtempSync(join(tmpdir(), 'vostrel-'));
  const folder: SecureFolder = { path, cipher };
  return { folder, keychain, [Symbol.dispose]: () => rmSync(path, { recursive: true, force: true }) };
}
