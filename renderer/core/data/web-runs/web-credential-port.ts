import {
  WebCredentialError,
  WebCredentialReply,
  WebCredentialRequestScope,
  WebCredentialSaveRequest,
} from '../../../../shared/contracts/web-runs/web-credentials.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { createVaultGuard } from './web-vault-guard.ts';

const { guard, identity } = createVaultGuard({
  Kind: WebCredentialError,
  failed: 'webCredentials.failed',
  sessionChanged: 'webCredentials.sessionChanged',
});

const ask = (call: () => Promise<unknown>) => guard(async () => WebCredentialReply.parse(await call()));

/**
 * Keeps test accounts on this computer. A refusal is returned; any other failure is thrown as a `WebCredentialError`.
 */
export const webCredentialPort = {
  identity,
  list: (scope: WebCredentialRequestScope) =>
    ask(async () => getDesktopBridge().listWebCredentials(WebCredentialRequestScope.parse(scope))),
  register: (registration: WebCredentialSaveRequest) =>
    ask(async () => getDesktopBridge().registerWebCredentials(WebCredentialSaveRequest.parse(registration))),
  remove: (scope: WebCredentialRequestScope) =>
    ask(async () => getDesktopBridge().deleteWebCredentials(WebCredentialRequestScope.parse(scope))),
};
