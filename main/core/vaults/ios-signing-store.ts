import {
  type IosSigning,
  IosSigningSaveRequest,
  type IosSigningScope,
} from '../../../shared/contracts/devices/ios-signing.ts';
import { IosSigningStoreError } from '../session/access/ios-signing-access.ts';
import type { SecureJsonStore } from '../storage/secure-json-store.ts';
import { longestVault, VaultFile } from './vault-file.ts';

/** With what each account on this computer signs its builds for iOS devices. */
export class IosSigningStore {
  readonly #file: VaultFile<{ scope: IosSigningScope }, IosSigningSaveRequest>;

  constructor(store: SecureJsonStore) {
    this.#file = new VaultFile(store, {
      entry: IosSigningSaveRequest,
      keyOf: ({ scope }) => JSON.stringify([scope.serverUrl, scope.userId]),
      unavailable: () => new IosSigningStoreError('STORAGE_UNAVAILABLE'),
    });
  }

  get(scope: IosSigningScope): IosSigning | null {
    return this.#file.find({ scope })?.settings ?? null;
  }

  save(request: IosSigningSaveRequest): IosSigning {
    const others = this.#file.readOthers(request);
    if (others.length >= longestVault) throw new IosSigningStoreError('STORAGE_UNAVAILABLE');
    this.#file.write([...others, request]);
    return request.settings;
  }

  remove(scope: IosSigningScope): null {
    this.#file.remove({ scope });
    return null;
  }

  clear(): void {
    this.#file.clear();
  }
}
