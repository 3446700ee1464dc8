import {
  type MobileSecretDeleteRequest,
  type MobileSecretErrorKey,
  MobileSecretReply,
  type MobileSecretRequest,
  type MobileSecretScope,
} from '../../../../shared/contracts/mobile-runs/mobile-secrets.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import { askVault } from './ask-vault.ts';

const mobileSecretError = (messageKey: MobileSecretErrorKey) =>
  new RequestFailure('Mobile secret operation failed', { status: 400, data: { messageKey } });

async function callMobileSecretBridge(call: () => Promise<unknown>): Promise<string[]> {
  const answer = await askVault(call, (fault) => mobileSecretError(`desktopSecrets.${fault}`));
  const { data: reply } = MobileSecretReply.safeParse(answer);
  if (!reply) throw mobileSecretError('desktopSecrets.failed');
  if (!reply.ok) throw mobileSecretError(reply.messageKey);
  return reply.names;
}

/** Keeps values that scenarios type by name, on this computer alone. No value ever comes back to the page. */
export const mobileSecretsBridge = {
  list: (scope: MobileSecretScope): Promise<string[]> =>
    callMobileSecretBridge(() => getDesktopBridge().listMobileSecrets(scope)),
  /** Blanks the secret in the given request, however the call ends. */
  register: async (request: MobileSecretRequest): Promise<string[]> => {
    try {
      return await callMobileSecretBridge(() => getDesktopBridge().registerMobileSecret(request));
    } finally {
      request.value = '';
    }
  },
  remove: (request: MobileSecretDeleteRequest): Promise<string[]> =>
    callMobileSecretBridge(() => getDesktopBridge().deleteMobileSecret(request)),
};
