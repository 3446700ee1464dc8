import { registerNativeWebRunPort } from './native-web-run-port.ts';
import { registerWebCredentialPort } from './web-credential-port.ts';
import { registerWebLocalApprovalPort } from './web-local-approval-port.ts';

/** Gives the web-test screens their ways into the main process. */
export function registerWebRunPorts(): void {
  registerWebLocalApprovalPort();
  registerWebCredentialPort();
  registerNativeWebRunPort();
}
