import type { Adb } from '../android/adb.ts';
import { listAndroidDevices } from '../android/list-android-devices.ts';

/** Where Android's app store describes an app; a device opens it in the store itself. */
const storePage = 'https://play.google.com/store/apps/details';

const packageName = /^[A-Za-z]\w*(\.\w+)+$/;

export async function openAppStore(adb: Adb, deviceId: string, app: string): Promise<void> {
  // The device's shell reads the address, so nothing but a package name may get into it.
  const isReady = async () =>
    (await listAndroidDevices(adb)).some(
      (device) => device.deviceId === deviceId && device.status === 'READY',
    );
  if (!packageName.test(app) || !(await isReady())) throw new Error('Invalid store target');

  const view = ['am', 'start', '-W', '-a', 'android.intent.action.VIEW', '-d', `${storePage}?id=${app}`];
  const output = await adb(['-s', deviceId, 'shell', ...view], { timeoutMs: 15_000 });
  if (/Error:|Exception|unable to resolve/i.test(output)) throw new Error('Store unavailable');
}
