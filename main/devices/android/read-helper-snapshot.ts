import { createHash } from 'node:crypto';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import type { HelperDevice } from './helper-device.ts';
import {
  type AppOpMode,
  HELPER_APP_OPS,
  HELPER_GLOBAL_SETTINGS,
  HELPER_NOTIFICATION_LISTENER,
  HELPER_RUNTIME_PERMISSIONS,
  HelperSnapshot,
  settingsHelper,
} from './helper-snapshot.ts';
import { parseAppOpMode } from './parse-app-op-mode.ts';

/**
 * Reads everything on a device that the helper apps can touch, and fails when a part of it cannot be read. Commands run
 * one after the other: starting a program holds up the main process, and a dozen at once would be felt.
 */
export async function readHelperSnapshot(device: HelperDevice, signal: AbortSignal): Promise<HelperSnapshot> {
  const shell = async (...args: string[]) => (await device.run(['shell', ...args], signal)).trim();

  const inventory = await device.readInventory(signal);
  const user = await shell('am', 'get-current-user');
  const users = parseUsers(await shell('pm', 'list', 'users'));
  if (!users.includes(user)) fail();
  const fingerprint = await shell('getprop', 'ro.build.fingerprint');
  const androidId = await shell('settings', 'get', 'secure', 'android_id');
  // A number of 64 bits, which Android writes without leading zeros.
  if (!/^[0-9a-f]{1,16}$/i.test(androidId)) fail();

  const settings: Record<string, string | null> = {};
  for (const name of HELPER_GLOBAL_SETTINGS) {
    const value = await shell('settings', 'get', 'global', name);
    settings[name] = value === 'null' ? null : value;
  }
  const listeners = await shell('settings', 'get', 'secure', 'enabled_notification_listeners');
  if (listeners.length > 4096 || /[\r\n]/.test(listeners)) fail();

  const isInstalled = inventory.helpers.some(
    ({ packageName, installed }) => packageName === settingsHelper && installed,
  );
  const dump = isInstalled ? await shell('dumpsys', 'package', settingsHelper) : '';
  const readMode = async (operation: string): Promise<AppOpMode> =>
    isInstalled ? parseAppOpMode(await shell('appops', 'get', settingsHelper, operation)) : 'default';

  return HelperSnapshot.parse({
    inventory,
    fingerprint,
    deviceIdentity: createHash('sha256')
      .update(JSON.stringify([inventory.deviceId, user, androidId.toLowerCase()]))
      .digest('hex'),
    user,
    users,
    settings,
    notificationListener: listeners.split(':').map(shortenComponent).includes(HELPER_NOTIFICATION_LISTENER),
    mockLocation: await readMode(HELPER_APP_OPS.mockLocation),
    projectMedia: await readMode(HELPER_APP_OPS.projectMedia),
    runtimePermissions: parsePermissions(dump),
  });
}

/** Android writes `a.b/a.b.C` and `a.b/.C` for the same component. */
function shortenComponent(name: string): string {
  const [packageName = '', className = ''] = name.split('/');
  return className.startsWith(`${packageName}.`)
    ? `${packageName}/${className.slice(packageName.length)}`
    : name;
}

function parseUsers(text: string): string[] {
  const users = [...text.matchAll(/UserInfo\{(\d+):/g)].map(([, id = '']) => id);
  return isDistinct(users) ? users : fail();
}

/** The dump has a section for each user; the first user's permissions count. */
function parsePermissions(dump: string): Record<string, boolean | null> {
  const [, section = ''] = dump.split(/^\s*User 0:/m);
  const [ofFirstUser = ''] = section.split(/^\s*User \d+:/m);
  return Object.fromEntries(
    HELPER_RUNTIME_PERMISSIONS.map((name) => {
      const line = new RegExp(`^\\s*android\\.permission\\.${name}: granted=(true|false)(?![^,\\s])`, 'gm');
      const [granted, ...others] = [...ofFirstUser.matchAll(line)].map(([, value]) => value === 'true');
      return [name, granted === undefined || others.length > 0 ? null : granted];
    }),
  );
}

function fail(): never {
  throw new Error('ANDROID_HELPERS_READ_FAILED');
}
