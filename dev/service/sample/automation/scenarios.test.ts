/*
 * Runs the stored scenario versions of the sample data against a phone served from this process,
 * and compares each outcome with what the records tell about it. The service supplies the records,
 * while the executor and the WebDriver client work over HTTP as they would with another server.
 * Service and phone have to be up before the test begins, since it reads the records of the one
 * and the port of the other.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ScenarioExecutor } from '../../../../main/devices/runs/execution/scenario-executor.ts';
import { WebDriverClient } from '../../../../main/devices/webdriver/webdriver-client.ts';
import { closeBrowser } from '../../../devices/automation-server/app-page.ts';
import { serveAutomation } from '../../../devices/automation-server/serve.ts';
import { dalmuriBuild } from '../../../devices/sample-phones.ts';
import { type Service, startService } from '../../service.ts';

let service: Service;
const phone = serveAutomation();
beforeAll(async () => {
  service = await startService();
  // Port 0 lets the system pick a free port, which can be read from address() after the listening
  // event.
  await once(phone.listen(0, '127.0.0.1'), 'listening');
});
afterAll(async () => {
  phone.close();
  // close() refuses new connections but leaves open ones alone, so those are ended here.
  phone.closeAllConnections();
  await Promise.all([service.stop(), closeBrowser()]);
});

test('the sample runs tell what the sample phone really does', async () => {
  const { scenarioVersions, mobileRuns, runAttempts, stepEvents } = service.control.records;
  const serverUrl = `http://127.0.0.1:${(phone.address() as AddressInfo).port}`;
  for (const { definition, id: scenarioVersionId } of scenarioVersions.where({}).all()) {
    const driver = new WebDriverClient({ serverUrl, platform: 'android', deviceId: 'phone' });
    const result = await new ScenarioExecutor(driver).execute(definition, {
      resolveSecret: async () => 'secret',
      readAndroidBuild: async () => dalmuriBuild,
    });
    const run = mobileRuns.where({ scenarioVersionId }).first();
    const attempt = run && runAttempts.where({ runId: run.id }).all().at(-1);
    // The records hold one event more at the end than the executor returns, so the last one is
    // left out.
    const told = attempt && stepEvents.where({ attemptId: attempt.id }).all().slice(0, -1);
    const facts = (events: typeof result.events | typeof told) =>
      events?.map(({ stepId, verdict, errorCode, errorMessage }) => [
        stepId,
        verdict,
        errorCode,
        errorMessage,
      ]);
    // A version that was never run has nothing to compare: it is expected to pass, and its events
    // are set against themselves.
    expect([attempt?.verdict ?? 'PASSED', facts(told ?? result.events)]).toEqual([
      result.overallVerdict,
      facts(result.events),
    ]);
  }
});
