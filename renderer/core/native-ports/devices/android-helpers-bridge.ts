import {
  type HelperCleanupRequest,
  HelperCleanupResult,
  type HelperInventory,
  HelperInventoryReply,
} from '../../../../shared/contracts/devices/android-helpers.ts';
import { getDesktopBridge } from '../../transport/desktop-bridge.ts';
import { withinSession } from '../../transport/within-session.ts';

/** Nothing is known about the helper apps of a device. */
export class AndroidHelpersUnavailableError extends Error {
  override readonly name = 'AndroidHelpersUnavailableError';
  /** The main process does not know the call yet: the application has to be restarted or updated. */
  readonly unsupported: boolean;

  constructor(unsupported: boolean, options?: ErrorOptions) {
    super('ANDROID_HELPERS_UNAVAILABLE', options);
    this.unsupported = unsupported;
  }
}

const unavailable = () => new AndroidHelpersUnavailableError(false);

/** Calls on behalf of the present session. Whatever goes wrong leaves the state of the device unknown. */
async function ask<Result>(call: (() => Promise<Result>) | undefined): Promise<Result> {
  if (!call) throw new AndroidHelpersUnavailableError(true);
  try {
    return await withinSession(call, unavailable);
  } catch (cause) {
    throw new AndroidHelpersUnavailableError(false, { cause });
  }
}

export async function fetchAndroidHelpers(deviceId: string): Promise<HelperInventory> {
  const read = getDesktopBridge()?.getAndroidAutomationHelpers;
  const reply = await ask(read && (async () => HelperInventoryReply.parse(await read({ deviceId }))));
  if (!reply.ok || reply.data.deviceId !== deviceId) throw unavailable();
  return reply.data;
}

/** Takes back what automation changed on the device. A refusal is an answer. */
export async function cleanupAndroidHelpers(request: HelperCleanupRequest): Promise<HelperCleanupResult> {
  const clean = getDesktopBridge()?.cleanupAndroidAutomationHelpers;
  const reply = await ask(clean && (async () => HelperCleanupResult.parse(await clean(request))));
  if (reply.ok && reply.deviceId !== request.deviceId) throw unavailable();
  return reply;
}
