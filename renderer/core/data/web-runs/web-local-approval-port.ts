import { WebCredentialRequestScope } from '../../../../shared/contracts/web-runs/web-credentials.ts';
import {
  type WebLocalApprovalErrorKey,
  WebLocalApprovalReply,
  WebLocalApprovalRevocation,
} from '../../../../shared/contracts/web-runs/web-local-approvals.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { createVaultGuard } from './web-vault-guard.ts';

export class WebLocalApprovalError extends Error {
  override readonly name = 'WebLocalApprovalError';
  readonly messageKey: WebLocalApprovalErrorKey;

  constructor(messageKey: WebLocalApprovalErrorKey) {
    super(messageKey);
    this.messageKey = messageKey;
  }
}

const { guard, identity } = createVaultGuard({
  Kind: WebLocalApprovalError,
  failed: 'webLocalApproval.failed',
  sessionChanged: 'webLocalApproval.sessionChanged',
});

const ask = (call: () => Promise<unknown>) => guard(async () => WebLocalApprovalReply.parse(await call()));

/**
 * Keeps the consents to reach the local network. A refusal is returned; any other failure is thrown as the error
 * above.
 */
export const webLocalApprovalPort = {
  identity,
  list: (scope: WebCredentialRequestScope) =>
    ask(async () => getDesktopBridge().listWebLocalApprovals(WebCredentialRequestScope.parse(scope))),
  revoke: (revocation: WebLocalApprovalRevocation) =>
    ask(async () => getDesktopBridge().revokeWebLocalApproval(WebLocalApprovalRevocation.parse(revocation))),
};
