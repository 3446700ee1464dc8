import { WebCredentialRequestScope } from '../../../shared/contracts/web-runs/web-credentials.ts';
import {
  type WebLocalApprovalErrorKey,
  WebLocalApprovalReply,
  WebLocalApprovalRevocation,
} from '../../../shared/contracts/web-runs/web-local-approvals.ts';
import { getDesktopBridge } from '../transport/desktop-bridge.ts';
import { createVaultGuard, type WebVaultIdentity } from './web-vault-guard.ts';

export class WebLocalApprovalError extends Error {
  override readonly name = 'WebLocalApprovalError';
  readonly messageKey: WebLocalApprovalErrorKey;

  constructor(messageKey: WebLocalApprovalErrorKey) {
    super(messageKey);
    this.messageKey = messageKey;
  }
}

/** Keeps the consents to reach the local network. A refusal is an answer; all else fails as the error above. */
export type WebLocalApprovalPort = {
  identity: () => Promise<WebVaultIdentity>;
  list: (scope: WebCredentialRequestScope) => Promise<WebLocalApprovalReply>;
  revoke: (revocation: WebLocalApprovalRevocation) => Promise<WebLocalApprovalReply>;
};

let installedPort: WebLocalApprovalPort | null = null;

export const getWebLocalApprovalPort = () => installedPort;

export function setWebLocalApprovalPort(port: WebLocalApprovalPort): void {
  installedPort = port;
}

const { guard, identity } = createVaultGuard({
  Kind: WebLocalApprovalError,
  failed: 'webLocalApproval.failed',
  sessionChanged: 'webLocalApproval.sessionChanged',
});

const ask = (call: () => Promise<unknown>) => guard(async () => WebLocalApprovalReply.parse(await call()));

export function registerWebLocalApprovalPort(): void {
  setWebLocalApprovalPort({
    identity,
    list: (scope) =>
      ask(async () => getDesktopBridge().listWebLocalApprovals(WebCredentialRequestScope.parse(scope))),
    revoke: (revocation) =>
      ask(async () =>
        getDesktopBridge().revokeWebLocalApproval(WebLocalApprovalRevocation.parse(revocation)),
      ),
  });
}
