import {
  type HelperCleanupRequest,
  HelperCleanupResult,
  type HelperInventory,
  HelperInventoryReply,
} from '../../../../shared/contracts/devices/android-helpers.ts';
import { BridgeMissingError } from '../../transport/absent-bridge.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { withinSession } from '../../transport/within-session.ts';

/** Nothing is known about the helper apps of a device. */
export class AndroidHelpersUnavailableError extends Error {
  override readonly name = 'AndroidHelpersUnavailableError';
  /** There is no main process that could know: the application has to be restarted or updated. */
  readonly unsupported: boolean;

  constructor(unsupported: boolean, options?: ErrorOptions) {
    super('ANDROID_HELPERS_UNAVAILABLE', options);
    this.unsupported = unsupported;
  }
}

const unavailable = () => new AndroidHelpersUnavailableError(false);

/** Calls on behalf of the present session. Whatever goes wrong leaves the state of the device unknown. */
async function ask<Result>(call: () => Promise<Result>): Promise<Result> {
  try {
    return await withinSession(call, unavailable);
  } catch (cause) {
    throw new AndroidHelpersUnavailableError(cause instanceof BridgeMissingError, { cause });
  }
}

export async function fetchAndroidHelpers(deviceId: string): Promise<HelperInventory> {
  const reply = await ask(async () =>
    HelperInventoryReply.parse(await getDesktopBridge().getAndroidAutomationHelpers({ deviceId })),
  );
  if (!reply.ok || reply.data.deviceId !== deviceId) throw unavailable();
  return reply.data;
}

/** Undoes what automation changed on the device. A refusal is returned, not thrown. */
export async function cleanupAndroidHelpers(request: HelperCleanupRequest): Promise<HelperCleanupResult> {
  const reply = await ask(async () =>
    HelperCleanupResult.parse(await getDesktopBridge().cleanupAndroidAutomationHelpers(request)),
  );
  if (reply.ok && reply.deviceId !== request.deviceId) throw unavailable();
  return reply;
}
