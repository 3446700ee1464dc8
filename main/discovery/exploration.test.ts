import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openDevices } from '../../dev/devices/devices.ts';
import { type Service, startService } from '../../dev/service/service.ts';
import { trustCertificate } from '../../dev/service/trust.ts';
import { openExploringComputer } from '../../dev/test/exploring-computer.ts';
import { startAutomation } from '../../dev/test/start-automation.ts';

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

/** What the sample app has that costs something or can't be taken back. */
const risky = ['pay', 'delete_trip', 'submit', 'login_button', 'allow'];

test('explores the app by itself and leaves designs and test cases behind', async () => {
  const { openEngine, phone } = await openExploringComputer(service, devices, automation.origin);
  const { records } = service.control;
  const before = [records.designs.where({}).count(), records.testCases.where({}).count()];
  const { start, finish } = openEngine();
  const { runId } = await start();
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null, runId });

  const [designs = 0, testCases = 0] = before;
  expect(records.designs.where({}).count()).toBeGreaterThan(designs + 10);
  expect(records.testCases.where({}).count()).toBeGreaterThan(testCases);
  expect(phone.taps.length).toBeGreaterThan(20);
  expect(phone.taps.filter((id) => risky.includes(id))).toEqual([]);
});
