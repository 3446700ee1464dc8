import { expect, vi } from 'vitest';
import { pixel } from '../dev/devices/sample-phones.ts';
import { mobileTester } from '../dev/service/mobile-agent.fixture.ts';
import type { MobileScenario } from '../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { Application } from './harness/application.ts';
import { workspaceOf } from './workspace-page.fixture.ts';

export const eventsRoute = 'POST /api/mobile-automation/attempts/:attemptId/events';

/** Looks at the sample app's first screen so many times. */
export const looks = (count: number): MobileScenario['steps'] =>
  Array.from({ length: count }, (_, index) => ({
    id: `look-${index}`,
    action: 'assertVisible',
    selectorStrategy: 'resourceId',
    selectorValue: 'example.dalmuri.app:id/start',
  }));

/** A tester in the device settings, whose phone takes queued runs. */
export function workerOf({ page, service }: Application) {
  const tester = mobileTester(service);
  const { records } = service.control;
  const findDevice = () => records.agentDevices.where({ deviceKey: pixel.serial }).all().at(-1);

  return {
    tester,
    device: findDevice,

    async openSettings() {
      const { tab } = workspaceOf(page);
      await tab('Settings').click();
      await tab('Devices').click();
    },

    /** Has the phone take runs, and allows it in the window that asks. */
    async start() {
      const asked = page.context().waitForEvent('page');
      await page.getByRole('button', { name: 'Start test polling' }).click();
      const question = await asked;
      await question.getByRole('checkbox').check();
      // The window may close before the click has been reported as done.
      const allow = question.getByRole('button', { name: 'Allow' });
      await allow.click().catch(() => {});
    },

    async queue(steps: MobileScenario['steps']): Promise<string> {
      const device = await vi.waitUntil(findDevice, 60_000);
      const { id } = (await tester.queue((await tester.saveVersion()).id, device.id)).data;
      const run = records.mobileRuns.find(id);
      expect(run).toBeDefined();
      if (run) records.mobileRuns.change(run, { scenarioSnapshot: { ...run.scenarioSnapshot, steps } });
      return id;
    },
  };
}
