import { join } from 'node:path';
import { type Phone, Phones } from './adb/phones.ts';

/** What stands in for phones and their tools; the application finds it through its environment. */
export type Devices = { phones: Phones; environment: { ANDROID_SDK_ROOT: string; ANDROID_HOME: string } };

export function openDevices(folder: string, connected: readonly Phone[] = []): Devices {
  const sdk = join(folder, 'android-sdk');
  const phones = new Phones(sdk);
  for (const phone of connected) phones.plugIn(phone);
  return { phones, environment: { ANDROID_SDK_ROOT: sdk, ANDROID_HOME: sdk } };
}
