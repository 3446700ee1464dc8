import { useState } from 'react';
import type { MobileSecretScope } from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { mobileSecretsBridge } from '../../../core/data/computer/mobile-secrets-bridge.ts';
import { isCancelled } from '../../../core/transport/request-failure.ts';

type Secret = { name: string; value: string };

/** Registers and deletes secrets, one at a time. No mutations are used, as their cache would keep the values. */
export function useSecretWrites(scope: MobileSecretScope, refresh: () => Promise<unknown>) {
  const [isRegistering, setIsRegistering] = useState(false);
  const [removing, setRemoving] = useState<string>();
  const [failure, setFailure] = useState<unknown>();

  async function write(change: Promise<unknown>): Promise<boolean> {
    setFailure(undefined);
    try {
      await change;
      return true;
    } catch (error) {
      // A cancelled request belongs to a session that has ended.
      if (!isCancelled(error)) setFailure(error);
      return false;
    } finally {
      void refresh();
    }
  }

  return {
    isRegistering,
    removing,
    failure,
    async register(secret: Secret): Promise<boolean> {
      setIsRegistering(true);
      try {
        return await write(mobileSecretsBridge.register({ scope, ...secret }));
      } finally {
        secret.value = '';
        setIsRegistering(false);
      }
    },
    async remove(name: string): Promise<void> {
      setRemoving(name);
      await write(mobileSecretsBridge.remove({ scope, name }));
      setRemoving(undefined);
    },
  };
}

export type SecretWrites = ReturnType<typeof useSecretWrites>;
