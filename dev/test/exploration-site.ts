import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { openDevices } from '../devices/devices.ts';
import { type Service, startService } from '../service/service.ts';
import { trustCertificate } from '../service/trust.ts';
import { openExploringComputer } from './exploring-computer.ts';
import { startAutomation } from './start-automation.ts';

/** The service, phones and their automation server, for the tests of one file. */
export function openExplorationSite() {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-exploration-'));
  const devices = openDevices(folder);
  let service: Service;
  let automation: Awaited<ReturnType<typeof startAutomation>>;
  beforeAll(async () => {
    service = await startService();
    trustCertificate(service.certificate.cert);
    automation = await startAutomation(devices.environment.ANDROID_SDK_ROOT);
  });
  afterAll(async () => {
    await automation.stop();
    await service.stop();
    rmSync(folder, { recursive: true, force: true });
  });
  return {
    get control() {
      return service.control;
    },
    openComputer: () => openExploringComputer(service, devices, automation.origin),
    /** The phones on which a session is open. */
    async phonesInUse(): Promise<string[]> {
      const { value } = (await (await fetch(`${automation.origin}/appium/sessions`)).json()) as {
        value: { capabilities: { udid: string } }[];
      };
      return value.map(({ capabilities }) => capabilities.udid);
    },
    unplug: (serial: string) => devices.phones.unplug(serial),
  };
}
