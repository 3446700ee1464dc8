import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import {
  type IosSigning,
  type IosSigningErrorCode,
  IosSigningReply,
} from '../../../../shared/contracts/devices/ios-signing.ts';
import type { DesktopScope } from '../../transport/desktop-scope.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import { askVault } from './ask-vault.ts';

export const IOS_SIGNING_MESSAGE_KEYS = {
  INVALID_INPUT: 'desktopIosSigning.invalid',
  SESSION_CHANGED: 'desktopIosSigning.sessionChanged',
  SERVICE_UNREACHABLE: 'desktopIosSigning.offline',
  STORAGE_UNAVAILABLE: 'desktopIosSigning.storageUnavailable',
  FAILED: 'desktopIosSigning.failed',
} as const satisfies Record<IosSigningErrorCode, MessageKey>;

export const iosSigningError = (messageKey: MessageKey) =>
  new RequestFailure('Signing settings failed', { status: 400, data: { messageKey } });

export async function callIosSigningBridge(
  call: () => Promise<unknown>,
  signal?: AbortSignal,
): Promise<IosSigning | null> {
  const answer = await askVault(call, (fault) => iosSigningError(`desktopIosSigning.${fault}`), signal);
  const { data: reply } = IosSigningReply.safeParse(answer);
  if (!reply) throw iosSigningError('desktopIosSigning.failed');
  if (!reply.ok) throw iosSigningError(IOS_SIGNING_MESSAGE_KEYS[reply.code]);
  return reply.settings;
}

/** Keeps what signs the test app for real iPhones, for each account, on this computer alone. */
export const iosSigningBridge = {
  get: (scope: DesktopScope, signal?: AbortSignal): Promise<IosSigning | null> =>
    callIosSigningBridge(() => getDesktopBridge().getIosSigning(scope), signal),
  save: (scope: DesktopScope, settings: IosSigning): Promise<IosSigning | null> =>
    callIosSigningBridge(() => getDesktopBridge().saveIosSigning({ scope, settings })),
  remove: (scope: DesktopScope): Promise<IosSigning | null> =>
    callIosSigningBridge(() => getDesktopBridge().deleteIosSigning(scope)),
};
