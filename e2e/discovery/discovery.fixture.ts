import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import type { StartOptions } from '../harness/application.ts';
import { startApplication } from '../harness/start-application.ts';

/** Seoyeon with a phone, on which the real automation server explores no more than this many screens. */
export async function openDiscovery(screenLimit: number, options?: StartOptions) {
  const application = await startApplication({
    signedIn: 'seoyeon',
    devices: [pixel],
    automationEngine: 'appium',
    ...options,
  });
  const { page, devices, service } = application;
  const { explorer, records } = service.control;
  Object.assign(explorer, { screenLimit, questionAt: null });
  const phone = devices.phones.inHand(pixel.serial);
  const known = {
    designs: records.designs.where({}).values('id'),
    testCases: records.testCases.where({}).values('id'),
  };
  return {
    ...application,
    phone,
    explorer,
    /** What has come into the project since. */
    findDesigns: () => records.designs.where({}).except('id', known.designs).values('title'),
    findTestCases: () => records.testCases.where({}).except('id', known.testCases).values('title'),
    /** Begins on this screen: the first look waits until somebody has had the phone. */
    async exploreFrom(...screens: string[]) {
      phone.behave({ getCurrentPackage: { hangs: true } });
      await startDiscovery(page);
      await vi.waitFor(() => expect(phone.commands.at(-1)?.name).toBe('getCurrentPackage'));
      phone.touch({ trail: screens.map((screen) => ({ screen })) });
      phone.behave({});
    },
  };
}

/** Begins to explore from the page that has been opened for it. */
export async function startDiscovery(page: Page): Promise<void> {
  // The only phone is chosen by itself.
  await page.getByRole('combobox', { name: 'Device to explore' }).filter({ hasText: 'Pixel 8' }).waitFor();
  await allowWork(page, () => page.getByRole('button', { name: 'Start exploration' }).click());
}
