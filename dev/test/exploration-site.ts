import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, vi } from 'vitest';
import { DISCOVERY_LIMITS } from '../../shared/contracts/discovery/discovery-limits.ts';
import { openDevices } from '../devices/devices.ts';
import { pixel } from '../devices/sample-phones.ts';
import type { PhoneState } from '../devices/screen/phone-state.ts';
import { people } from '../service/sample/people.ts';
import { type Service, startService } from '../service/service.ts';
import { trustCertificate } from '../service/trust.ts';
import { openExploringComputer } from './exploring-computer.ts';
import { removeFolder } from './remove-folder.ts';
import { startAutomation } from './start-automation.ts';

/** The service, phones and their automation server, for the tests of one file. */
export function openExplorationSite(serverStartedBy: 'application' | 'somebody' = 'application') {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-exploration-'));
  const devices = openDevices(folder);
  let service: Service;
  let automation: Awaited<ReturnType<typeof startAutomation>>;
  beforeAll(async () => {
    service = await startService();
    trustCertificate(service.certificate.cert);
    automation = await startAutomation(devices.environment.ANDROID_SDK_ROOT, serverStartedBy);
  });
  afterAll(async () => {
    await automation.stop();
    await service.stop();
    removeFolder(folder);
  });
  const openComputer = (simulator?: string) =>
    openExploringComputer(service, devices, automation.origin, simulator);
  return {
    get control() {
      return service.control;
    },
    /** Who explores. */
    get user() {
      return { serverUrl: service.origin, userId: people.seoyeon.id };
    },
    openComputer,
    /** A run that finds the phone like this when it begins to explore. */
    async exploreFrom(found: Partial<PhoneState>, simulator?: string) {
      const computer = await openComputer(simulator);
      const { phone } = computer;
      // Holds the engine's first look until the phone shows what was asked for.
      const firstLook = simulator ? 'getActiveAppInfo' : 'getCurrentPackage';
      phone.behave({ [firstLook]: { hangs: true } });
      const engine = computer.openEngine();
      const { projectId, runId } = await engine.start();
      await vi.waitFor(() => expect(phone.commands.at(-1)?.name).toBe(firstLook));
      phone.touch(found);
      phone.behave({});
      return { ...computer, ...engine, run: { projectId: projectId ?? '', runId: runId ?? '' } };
    },
    /** The phones on which a session is open. */
    async phonesInUse(): Promise<string[]> {
      const { value } = (await (await fetch(`${automation.origin}/appium/sessions`)).json()) as {
        value: { capabilities: { udid: string } }[];
      };
      return value.map(({ capabilities }) => capabilities.udid);
    },
    /** Another program drives the phone through the same server. */
    async driveElsewhere(serial: string): Promise<void> {
      const app = 'example.dalmuri.app';
      const alwaysMatch = { platformName: 'Android', 'appium:udid': serial, 'appium:appPackage': app };
      const body = JSON.stringify({ capabilities: { alwaysMatch } });
      await fetch(`${automation.origin}/session`, { method: 'POST', body });
    },
    /** The run has explored for as long as it may. */
    useUpTime(runId: string): void {
      const { discoveryRuns } = service.control.records;
      const run = discoveryRuns.find(runId);
      if (run) discoveryRuns.change(run, { activeMs: DISCOVERY_LIMITS.activeMs });
    },
    /** The phone has the sample app from its maker, in a file that no installation would name so. */
    preinstall(serial: string): void {
      const app = '/product/app/Dalmuri/Dalmuri.apk';
      devices.phones.write(serial, 'apps/example.dalmuri.app/files', `${'0'.repeat(64)}  ${app}`);
    },
    /** Answers how to plug the phone in again. */
    unplug(serial: string): () => void {
      devices.phones.unplug(serial);
      return () => devices.phones.plugIn({ ...pixel, serial });
    },
  };
}
