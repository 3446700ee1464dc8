/*
 * Checks the service's sample data against what the automation server's phones do when scenarios
 * are really executed. One test replays the stored scenario versions and compares the outcome with
 * the recorded attempts. The other has scenarios generated from test cases, accepts those that are
 * ready and executes them too. Both go through `run`, and share one service and one automation
 * server that are up before the first test and closed after the last.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ScenarioExecutor } from '../../main/devices/runs/execution/scenario-executor.ts';
import { WebDriverClient } from '../../main/devices/webdriver/webdriver-client.ts';
import type { StepEvent } from '../../shared/contracts/mobile-runs/step-event.ts';
import { dalmuriBuild } from '../common/sample-app.ts';
import { serveAutomation } from '../devices/automation-server/serve.ts';
import { AppPage, closeBrowser } from '../devices/screen/app-page.ts';
import { type Service, startService } from '../service/service.ts';

let service: Service;
const server = serveAutomation();
beforeAll(async () => {
  service = await startService();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // The phones' browser would end with the test that opened the first of them.
  await AppPage.open('android', dalmuriBuild.packageName);
});
afterAll(async () => {
  // `close` stops new connections first, and then the open ones are cut. The other way round, a
  // connection could slip in between and keep the server from closing.
  server.close();
  server.closeAllConnections();
  await Promise.all([service.stop(), closeBrowser()]);
});

/** Carries a scenario out on a phone that was just switched on. */
function run(scenario: unknown) {
  // The server listens on port 0, so its real port is known only once `beforeAll` is through.
  // Don't call this while the tests are still being collected.
  const serverUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const driver = new WebDriverClient({ serverUrl, platform: 'android', deviceId: randomUUID() });
  const resolveSecret = async () => 'secret';
  const readAndroidBuild = async () => dalmuriBuild;
  return new ScenarioExecutor(driver).execute(scenario, { resolveSecret, readAndroidBuild });
}

type Told = Pick<StepEvent, 'stepId' | 'verdict' | 'errorCode' | 'errorMessage'>;
/**
 * Reduces events to the four fields that a replay can repeat, so that `toEqual` ignores whatever
 * else a stored or a fresh event carries.
 */
const facts = (events: Told[]) =>
  events.map(({ stepId, verdict, errorCode, errorMessage }) => [stepId, verdict, errorCode, errorMessage]);

test('the sample runs tell what the sample phone really does', async () => {
  const { scenarioVersions, mobileRuns, runAttempts, stepEvents } = service.control.records;
  for (const { definition, id: scenarioVersionId } of scenarioVersions.where({}).all()) {
    const { overallVerdict, events } = await run(definition);
    // Takes the first run of this version and, of its attempts, the last one in the order the
    // records return them.
    const known = mobileRuns.where({ scenarioVersionId }).first();
    const attempt = runAttempts
      .where({ runId: known?.id ?? '' })
      .all()
      .at(-1);
    const told = stepEvents.where({ attemptId: attempt?.id ?? '' }).all();
    // The last recorded event is left out, as the executor's own list has no counterpart for it.
    // Three recorded events are thus compared with two fresh ones.
    if (attempt) expect(facts(told.slice(0, -1))).toEqual(facts(events));
    // A version without a recorded attempt has no events to compare, but its scenario still has to
    // pass.
    expect(overallVerdict).toBe(attempt?.verdict ?? 'PASSED');
  }
});

test('what the model writes is asked back or runs', async () => {
  const projectId = 'prj_dalmuri';
  // With a body, the project id is added to it. Without one nothing is added, so the GET requests
  // carry the project in their query.
  const ask = (method: string, path: string, body?: object) =>
    service.control.as('seoyeon', method, `/api/${path}`, body && { projectId, ...body });
  const model = 'vrx/qwen3.8-flash';
  const probe = { model, contractVersion: '1', idempotencyKey: randomUUID() };
  const probes = `/api/projects/${projectId}/app-discovery/model-probes`;
  const { probeId } = (await service.control.as('seoyeon', 'POST', probes, probe)).data;
  const generations = 'mobile-automation/scenario-generations';

  const found: Record<string, unknown> = {};
  const { testCases, testCaseSections } = service.control.records;
  const section = testCaseSections.where({ projectId, title: 'Tonight, by itself' }).first();
  for (const { id: testCaseId, title } of testCases.where({ testCaseSectionId: section?.id ?? '' }).all()) {
    // The setup supplies the source hash and the mapping that the order must name. Only the first
    // mapping is used, so a test case without one fails here.
    const setup = await ask('GET', `${generations}?projectId=${projectId}&testCaseId=${testCaseId}`);
    const { sourceHash: expectedSourceHash, mappings } = setup.data;
    const wanted = { testCaseId, mappingRef: mappings[0].id, model, expectedSourceHash, locale: 'en' };
    const order = { ...wanted, probeId, idempotencyKey: randomUUID() };
    const { id, status } = (await ask('POST', generations, order)).data;
    expect(status).toBe('GENERATING');
    // The order has just been answered with `GENERATING`. Advancing the service by 3000 takes the
    // place of a real wait before the candidate is read.
    service.control.advance(3000);
    const candidate = (await ask('GET', `${generations}/${id}?projectId=${projectId}`)).data;
    // Noted before the status is looked at, so that candidates which are not ready for review also
    // count in the final comparison.
    found[title] = candidate.candidate.missingInputs;
    if (candidate.status !== 'REVIEW_REQUIRED') continue;

    const { revision: expectedRevision, reviewHash } = candidate;
    const accept = () => ask('POST', `${generations}/${id}/accept`, { expectedRevision, reviewHash });
    const { scenario } = (await accept()).data;
    // The same revision and hash are sent a second time. That must be refused rather than give a
    // second scenario.
    expect((await accept()).messageKey).toBe('api.error.mobileScenario.sourceChanged');
    expect(scenario.runEligibility).toEqual({ canRun: true });
    expect(await run(scenario.definition)).toMatchObject({ overallVerdict: 'PASSED' });
  }
  // The whole record is compared, so a test case that is added to the section, dropped or renamed
  // fails here, and not only a changed list of inputs.
  expect(found).toEqual({
    'A bed for tonight is held after three choices': [],
    'A night from Seoul begins with the train to Busan': [
      { sourceStepRef: 'step_2', reason: 'TARGET_MISSING' },
    ],
    'Whoever has an account signs in from the first screen': [
      { sourceStepRef: 'step_2', reason: 'SENSITIVE_INPUT' },
    ],
    'The first screen greets whoever opens the app': [],
  });
});
