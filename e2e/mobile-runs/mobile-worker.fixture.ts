import { setTimeout as wait } from 'node:timers/promises';
import { pixel } from '../../dev/devices/sample-phones.ts';
import { mobileTester } from '../../dev/service/mobile-agent.fixture.ts';
import type { MobileScenario } from '../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { allowWork } from '../devices/device-work.fixture.ts';
import type { Application } from '../harness/application.ts';

/** Asked before the phone does anything, and from time to time after that. */
export const heartbeatRoute = 'POST /api/mobile-automation/attempts/:attemptId/heartbeat';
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
      const { isAt, tab } = shellOf(page);
      await isAt('달무리 Dalmuri');
      await tab('Settings').click();
      await tab('Devices').click();
    },

    /** Has the phone take runs. */
    start: () => allowWork(page, () => page.getByRole('button', { name: 'Start test polling' }).click()),

    async queue(steps: MobileScenario['steps']): Promise<string> {
      let device = findDevice();
      while (!device) {
        await wait(100);
        device = findDevice();
      }
      // The phone would take the run with the steps that it is queued with.
      const isReady = Promise.withResolvers<void>();
      const endDelay = service.control.delay('POST /api/mobile-automation/agent/claim', isReady.promise);
      const { id } = (await tester.queue((await tester.saveVersion()).id, device.id)).data;
      const run = records.mobileRuns.find(id);
      if (run) records.mobileRuns.change(run, { scenarioSnapshot: { ...run.scenarioSnapshot, steps } });
      isReady.resolve();
      endDelay();
      return id;
    },
  };
}
