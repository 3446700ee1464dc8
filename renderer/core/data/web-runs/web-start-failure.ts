import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { WebRunStartError } from '../../../../shared/contracts/web-runs/web-run-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { NativeWebStartError } from './native-web-run-port.ts';

const messageKeys = {
  START_FAILED: 'webExecution.startError',
  BROWSER_UNAVAILABLE: 'webExecution.startFailure.browser',
  LOCAL_APPROVAL_INVALID: 'webExecution.startFailure.approval',
  ADDRESS_FORBIDDEN: 'webExecution.startFailure.address',
  DESTINATION_FORBIDDEN: 'webExecution.startFailure.address',
  DESTINATION_INVALID: 'webExecution.startFailure.address',
  PROTOCOL_FORBIDDEN: 'webExecution.startFailure.address',
  PROTOCOL_UNSUPPORTED: 'webExecution.startFailure.address',
  DNS_UNAVAILABLE: 'webExecution.startFailure.network',
  NETWORK_TIMEOUT: 'webExecution.startFailure.network',
  NETWORK_UNAVAILABLE: 'webExecution.startFailure.network',
  PROXY_UNAVAILABLE: 'webExecution.startFailure.network',
  SERVICE_UNAVAILABLE: 'webExecution.startFailure.service',
  SECURE_STORAGE_UNAVAILABLE: 'webExecution.startFailure.storage',
  CREDENTIAL_NOT_FOUND: 'webExecution.startFailure.credentials',
  CREDENTIAL_INPUT_INVALID: 'webExecution.startFailure.credentials',
  CREDENTIAL_SCOPE_INVALID: 'webExecution.startFailure.credentials',
  CREDENTIAL_STORE_INVALID: 'webExecution.startFailure.credentials',
  CREDENTIAL_FILL_FAILED: 'webExecution.startFailure.credentials',
  CREDENTIAL_LIMIT: 'webExecution.startFailure.credentials',
  LOCAL_TARGET_BUSY: 'webExecution.startFailure.busy',
  ACCESS_REVOKED: 'webExecution.startFailure.access',
  CLEANUP_UNCONFIRMED: 'webExecution.startFailure.cleanup',
  EVENT_DELIVERY_FAILED: 'webExecution.startFailure.cleanup',
  RUN_NOT_READY: 'webExecution.startFailure.stale',
  RUN_TIMEOUT: 'webExecution.startFailure.stale',
  CANCELLED: 'webExecution.startFailure.cancelled',
} as const satisfies Record<WebRunStartError, MessageKey>;

/** Only a Mac is one, and has a keychain of that name. */
const messageKeysOnPc: Partial<Record<MessageKey, MessageKey>> = {
  'webExecution.startFailure.browser': 'webExecution.startFailure.browserOnPc',
  'webExecution.startFailure.storage': 'webExecution.startFailure.storageOnPc',
};

/** The same message for the computer that the user sits at. */
export const onThisComputer = (key: MessageKey): MessageKey =>
  getDesktopBridge().platform === 'darwin' ? key : (messageKeysOnPc[key] ?? key);

/** Says why a web test did not start; takes any code. */
export const webStartFailureMessageKey = (code: unknown) => messageKeys[new NativeWebStartError(code).code];

/** Whether registering the test account anew may help. */
export const isCredentialStartFailure = (code: unknown) =>
  webStartFailureMessageKey(code) === 'webExecution.startFailure.credentials';
