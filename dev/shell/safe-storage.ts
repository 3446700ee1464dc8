import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { SafeStorage } from 'electron';
import { options } from './options.ts';
import { profileLayout } from './profile-layout.ts';

type Offered = 'isEncryptionAvailable' | 'getSelectedStorageBackend' | 'encryptString' | 'decryptString';

export type KeychainState = 'available' | 'unavailable' | 'basic_text';

/** Stands in for the system's keychain with a key that lies in the development profile, for its owner alone. */
export class DevelopmentKeychain implements Pick<SafeStorage, Offered> {
  state: KeychainState = 'available';
  #keyFile: string;

  constructor(profile: string) {
    this.#keyFile = profileLayout(profile).keychainKey;
  }

  isEncryptionAvailable(): boolean {
    return this.state !== 'unavailable';
  }

  getSelectedStorageBackend() {
    return this.state === 'basic_text' ? 'basic_text' : 'gnome_libsecret';
  }

  encryptString(text: string): Buffer {
    const nonce = randomBytes(12);
    const cipher = createCipheriv('aes-256-gcm', this.#key(), nonce);
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]);
  }

  decryptString(encrypted: Buffer): string {
    const decipher = createDecipheriv('aes-256-gcm', this.#key(), encrypted.subarray(0, 12));
    decipher.setAuthTag(encrypted.subarray(12, 28));
    return Buffer.concat([decipher.update(encrypted.subarray(28)), decipher.final()]).toString('utf8');
  }

  #key(): Buffer {
    if (this.state === 'unavailable') throw new Error('Encryption is not available');
    mkdirSync(dirname(this.#keyFile), { recursive: true });
    try {
      writeFileSync(this.#keyFile, randomBytes(32), { flag: 'wx', mode: 0o600 });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
    return readFileSync(this.#keyFile);
  }
}

export const safeStorage = new DevelopmentKeychain(options.profile);
// Nothing can be encrypted before the shell is ready.
safeStorage.state = 'unavailable';

const desktopsWithKnownKeyring = /GNOME|KDE|XFCE|X-Cinnamon|Deepin|Pantheon|UKUI|Unity/i;

/** On Linux the shell takes the keyring that it is told, else that of the desktops it knows, else none. */
export function selectKeyring(wanted: string | undefined): void {
  const isKnown = wanted ?? desktopsWithKnownKeyring.test(process.env.XDG_CURRENT_DESKTOP ?? '');
  safeStorage.state = process.platform !== 'linux' || isKnown ? 'available' : 'basic_text';
}
