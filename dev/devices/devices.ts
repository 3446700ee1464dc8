import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Phone, Phones } from './adb/phones.ts';
import { startRepository } from './sdk/repository.ts';

/** What stands in for phones and their tools; the application finds it through its environment. */
export type Devices = { phones: Phones; environment: { ANDROID_SDK_ROOT: string; ANDROID_HOME: string } };

export function openDevices(folder: string, connected: readonly Phone[] = []): Devices {
  const sdk = join(folder, 'android-sdk');
  const phones = new Phones(sdk);
  for (const phone of connected) phones.plugIn(phone);
  return { phones, environment: { ANDROID_SDK_ROOT: sdk, ANDROID_HOME: sdk } };
}

/** Phones, and all that an application needs to install an emulator beside them. */
export async function startDevices(folder: string, connected?: readonly Phone[]) {
  const { phones, environment } = openDevices(folder, connected);
  const java = join(folder, 'java');
  mkdirSync(join(java, 'bin'), { recursive: true });
  // The stand-ins for the SDK's tools only want to know that there is one.
  writeFileSync(join(java, 'bin/java'), '');
  const repository = await startRepository();
  return {
    phones,
    environment: { ...environment, JAVA_HOME: java, VOSTREL_ANDROID_REPOSITORY: repository.address },
    stop: repository.stop,
  };
}
