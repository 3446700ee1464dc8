import { join } from 'node:path';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { AppPage } from './app-page.ts';
import { ordinaryTraits } from './app-traits.ts';
import { DrivenPhone, type Launch } from './driven-phone.ts';
import { PhoneMemory } from './phone-memory.ts';
import { ServerRefusal } from './server-refusal.ts';

const sampleApp = 'example.dalmuri.app';

/** As a driver reads them, without their prefix. */
export type Capabilities = Launch & {
  platformName?: string;
  udid?: string;
  appPackage?: string;
  bundleId?: string;
};

/** All phones that an automation server reaches. They go on when a session ends. */
export class DrivenPhones {
  readonly #folder: string | undefined;
  readonly #phones = new Map<string, Promise<DrivenPhone>>();

  /** In the folder of an Android SDK are the phones of the stand-in for adb; without it, any phone is there. */
  constructor(androidSdk: string | undefined) {
    this.#folder = androidSdk && join(androidSdk, 'phones');
  }

  async beginSession(capabilities: Capabilities): Promise<DrivenPhone> {
    const { platformName = '', udid = '', appPackage, bundleId } = capabilities;
    const platform = platformName.toLowerCase() === 'ios' ? 'ios' : 'android';
    const memory = this.#folder ? new PhoneMemory(join(this.#folder, udid)) : undefined;
    const isThere = platform === 'ios' || memory?.has(sampleApp) !== false;
    if ((appPackage ?? bundleId) !== sampleApp || !isThere)
      throw new ServerRefusal(500, 'session not created');

    const key = `${platform} ${udid}`;
    const known = this.#phones.get(key) ?? switchOn(platform, memory);
    this.#phones.set(key, known);
    const phone = await known;
    await phone.beginSession(capabilities);
    return phone;
  }
}

async function switchOn(platform: MobilePlatform, memory: PhoneMemory | undefined): Promise<DrivenPhone> {
  const phone = new DrivenPhone(
    await AppPage.open(platform, sampleApp, () => memory?.traits ?? ordinaryTraits),
    memory,
  );
  await phone.wake();
  return phone;
}
