import { isDeepStrictEqual } from 'node:util';
import {
  type MobileSecretDeleteRequest,
  MobileSecretRequest,
  type MobileSecretScope,
} from '../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { DesktopSecretsError } from '../session/access/project-secret-guard.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { longestVault, VaultFile } from './vault-file.ts';

/** The values behind the names that scenarios use. A stored value is never replaced, only removed. */
export class MobileSecretStore {
  readonly #file: VaultFile<MobileSecretDeleteRequest, MobileSecretRequest>;

  constructor(store: SecureJsonStore) {
    this.#file = new VaultFile(store, {
      entry: MobileSecretRequest,
      keyOf: ({ scope, name }) => JSON.stringify([scope.serverUrl, scope.userId, scope.projectId, name]),
      unavailable: () => new DesktopSecretsError('desktopSecrets.storageUnavailable'),
    });
  }

  list(scope: MobileSecretScope): string[] {
    return this.#file
      .read()
      .filter((secret) => isDeepStrictEqual(secret.scope, scope))
      .map(({ name }) => name)
      .sort();
  }

  register(secret: MobileSecretRequest): void {
    if (this.#file.find(secret)) throw new DesktopSecretsError('desktopSecrets.duplicate');
    const secrets = this.#file.read();
    if (secrets.length >= longestVault) throw new DesktopSecretsError('desktopSecrets.limit');
    this.#file.write([...secrets, secret]);
  }

  resolve(secret: MobileSecretDeleteRequest): string | undefined {
    return this.#file.find(secret)?.value;
  }

  remove(secret: MobileSecretDeleteRequest): void {
    this.#file.remove(secret);
  }

  clear(): void {
    this.#file.clear();
  }
}
