import {
  type IosSigningErrorCode,
  IosSigningScope,
} from '../../../../shared/contracts/devices/ios-signing.ts';
import { sendAgain } from '../../http/send-again.ts';
import type { SessionKeeper } from '../session-keeper.ts';
import type { AccessGrant, AccessPolicy } from './access-grant.ts';

export class IosSigningStoreError extends Error {
  readonly code: IosSigningErrorCode;

  constructor(code: IosSigningErrorCode) {
    super(code);
    this.name = 'IosSigningStoreError';
    this.code = code;
  }
}

const sessionChanged = () => new IosSigningStoreError('SESSION_CHANGED');

/** Signing settings belong to whoever is signed in: there is nothing to ask but whether he still is. */
export function iosSigningAccess(keeper: SessionKeeper): AccessPolicy<IosSigningScope, AccessGrant> {
  return {
    parseScope: (scope) => IosSigningScope.safeParse(scope).data,
    createGrant(_scope, { assertIdentity, signal }) {
      const assertCurrent = () => {
        try {
          assertIdentity();
        } catch {
          throw sessionChanged();
        }
      };
      return {
        assertCurrent,
        async authorize() {
          // A refusal comes as an answer. Everything else is a lack of one, which must not cost a test run.
          const ask = () => keeper.getSession();
          const session = await sendAgain(signal, ask, () => true).catch(() => undefined);
          assertCurrent();
          // No answer says nothing about the login.
          if (session === undefined) throw new IosSigningStoreError('SERVICE_UNREACHABLE');
          if (!session) throw sessionChanged();
        },
      };
    },
    invalid: () => new IosSigningStoreError('INVALID_INPUT'),
    sessionChanged,
  };
}
