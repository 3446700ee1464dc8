import { CanceledError, isAxiosError, isCancel } from 'axios';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import {
  type IosSigning,
  type IosSigningErrorCode,
  IosSigningReply,
} from '../../../../shared/contracts/devices/ios-signing.ts';
import type { DesktopScope } from '../../data/desktop-scope.ts';
import { isOnline } from '../../data/online-status.ts';
import { getDesktopBridge } from '../../transport/desktop-bridge.ts';
import { serviceLikeError } from '../service-like-error.ts';
import { withinSession } from '../within-session.ts';

export const IOS_SIGNING_MESSAGE_KEYS = {
  INVALID_INPUT: 'desktopIosSigning.invalid',
  SESSION_CHANGED: 'desktopIosSigning.sessionChanged',
  STORAGE_UNAVAILABLE: 'desktopIosSigning.storageUnavailable',
  FAILED: 'desktopIosSigning.failed',
} as const satisfies Record<IosSigningErrorCode, MessageKey>;

export const iosSigningError = (messageKey: MessageKey) =>
  serviceLikeError('Signing settings failed', 400, { messageKey });

/** An answer that the session or the screen no longer waits for ends as a cancellation, which nobody shows. */
export async function callIosSigningBridge(
  call: (() => Promise<unknown>) | undefined,
  signal?: AbortSignal,
): Promise<IosSigning | null> {
  if (!call) throw iosSigningError('desktopIosSigning.restartRequired');
  if (!isOnline()) throw iosSigningError('desktopIosSigning.offline');
  const cancelled = () => new CanceledError();
  if (signal?.aborted) throw cancelled();

  // A call that failed after the session's end belongs to nobody either, so its failure counts as an answer here.
  const answer = await withinSession(() => call().catch(toSigningError), cancelled);
  if (signal?.aborted) throw cancelled();
  if (isAxiosError(answer) || isCancel(answer)) throw answer;
  const { data: reply } = IosSigningReply.safeParse(answer);
  if (!reply) throw iosSigningError('desktopIosSigning.failed');
  if (!reply.ok) throw iosSigningError(IOS_SIGNING_MESSAGE_KEYS[reply.code]);
  return reply.settings;
}

const toSigningError = (error: unknown) =>
  isAxiosError(error) || isCancel(error) ? error : iosSigningError('desktopIosSigning.failed');

/** Keeps what signs the test app for real iPhones, for each account, on this computer alone. */
export const iosSigningBridge = {
  get: (scope: DesktopScope, signal?: AbortSignal): Promise<IosSigning | null> => {
    const read = getDesktopBridge()?.getIosSigning;
    return callIosSigningBridge(read && (() => read(scope)), signal);
  },
  save: (scope: DesktopScope, settings: IosSigning): Promise<IosSigning | null> => {
    const save = getDesktopBridge()?.saveIosSigning;
    return callIosSigningBridge(save && (() => save({ scope, settings })));
  },
  remove: (scope: DesktopScope): Promise<IosSigning | null> => {
    const remove = getDesktopBridge()?.deleteIosSigning;
    return callIosSigningBridge(remove && (() => remove(scope)));
  },
};
