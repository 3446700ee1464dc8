import {
  WebCredentialError,
  WebCredentialReply,
  WebCredentialRequestScope,
  WebCredentialSaveRequest,
} from '../../../shared/contracts/web-runs/web-credentials.ts';
import { getDesktopBridge } from '../transport/desktop-bridge.ts';
import { createVaultGuard, type WebVaultIdentity } from './web-vault-guard.ts';

/** Keeps test accounts on this computer. A refusal is an answer; all else fails as `WebCredentialError`. */
export type WebCredentialPort = {
  identity: () => Promise<WebVaultIdentity>;
  list: (scope: WebCredentialRequestScope) => Promise<WebCredentialReply>;
  register: (registration: WebCredentialSaveRequest) => Promise<WebCredentialReply>;
  remove: (scope: WebCredentialRequestScope) => Promise<WebCredentialReply>;
};

let installedPort: WebCredentialPort | null = null;

export const getWebCredentialPort = () => installedPort;

export function setWebCredentialPort(port: WebCredentialPort): void {
  installedPort = port;
}

const { guard, identity } = createVaultGuard({
  Kind: WebCredentialError,
  failed: 'webCredentials.failed',
  sessionChanged: 'webCredentials.sessionChanged',
});

const ask = (call: () => Promise<unknown>) => guard(async () => WebCredentialReply.parse(await call()));

export function registerWebCredentialPort(): void {
  setWebCredentialPort({
    identity,
    list: (scope) =>
      ask(async () => getDesktopBridge().listWebCredentials(WebCredentialRequestScope.parse(scope))),
    register: (registration) =>
      ask(async () =>
        getDesktopBridge().registerWebCredentials(WebCredentialSaveRequest.parse(registration)),
      ),
    remove: (scope) =>
      ask(async () => getDesktopBridge().deleteWebCredentials(WebCredentialRequestScope.parse(scope))),
  });
}
