import { keychainUnavailable } from '../../../shared/contracts/channels/session-failures.ts';

/** What the stores need of the desktop shell's keychain encryption. */
type KeychainService = {
  isEncryptionAvailable(): boolean;
  /** Linux alone knows several back ends. */
  getSelectedStorageBackend?(): string;
  encryptString(text: string): Buffer;
  decryptString(bytes: Buffer): string;
};

export type OsCipher = {
  /** Asked afresh at every call: a keychain can be unlocked while the application runs. */
  available(): boolean;
  encrypt(text: string): Buffer;
  decrypt(bytes: Buffer): string;
};

export function osCipher(keychain: KeychainService, platform: NodeJS.Platform = process.platform): OsCipher {
  const available = () =>
    keychain.isEncryptionAvailable() &&
    // Without a keyring, Linux "encrypts" with a key that everybody knows.
    !(platform === 'linux' && keychain.getSelectedStorageBackend?.() === 'basic_text');

  const assertAvailable = () => {
    if (!available()) throw new Error(keychainUnavailable);
  };

  return {
    available,
    encrypt(text) {
      assertAvailable();
      return keychain.encryptString(text);
    },
    decrypt(bytes) {
      assertAvailable();
      return keychain.decryptString(bytes);
    },
  };
}
