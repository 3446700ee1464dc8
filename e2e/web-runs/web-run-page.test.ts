/*
 * Plays a second computer that runs a web test, while the application only watches. The test sends
 * the run's events to the service itself and waits for the page to show each stage: progress, a
 * failed refresh, a finished step, a requested stop and the cleanup.
 */
import { expect, test } from 'vitest';
import { connectWebComputer } from '../../dev/service/web-computer.fixture.ts';
import { shellOf } from '../desktop/shell.fixture.ts';
import { startApplication } from '../harness/start-application.ts';
import { openWebRun } from './web-run.fixture.ts';

const title = 'Whoever lost something reports it without an account';

/**
 * The caller numbers the events, and both builders share one sequence: 1 to 4 over the whole test,
 * which the page shows as "#2" and "#3".
 */
const runState = (sequence: number, status: string, more?: object) => {
  const event = { schemaVersion: 1, sequence, type: 'RUN_STATE', stepId: null };
  return { ...event, payload: { status, ...more } };
};
const stepState = (sequence: number, stepId: string | undefined, status: string, more?: object) => {
  const event = { schemaVersion: 1, sequence, type: 'STEP_STATE', stepId };
  return { ...event, payload: { status, ...more } };
};

test('a run on another computer is followed and stopped from here', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { button } = shellOf(page);
  // Nobody renews it here, and on a busy machine the usual one is over before the page is open.
  service.control.setWebRunLease(600_000);
  const computer = await connectWebComputer(service);
  await computer.register();
  const { runId, grant, events, cleanUp } = await computer.begin(title);
  const step = grant.stepIds['action-1'];
  await events([runState(1, 'RUNNING'), stepState(2, step, 'RUNNING')]);

  await openWebRun(page, service, runId);
  await page.getByText('#2', { exact: true }).waitFor();
  const endFailure = service.control.fail('GET /api/projects/:projectId/automation-runs/:runId', 503);
  const failure = page.getByText('Progress could not be refreshed.');
  // The message has to be seen before the failure ends, because waiting for "hidden" also succeeds
  // for text that never appeared.
  await failure.waitFor();
  endFailure();
  await failure.waitFor({ state: 'hidden' });
  await events([stepState(3, step, 'COMPLETED', { verdict: 'PASSED' })]);
  await page.getByText('#3', { exact: true }).waitFor();
  await page.getByRole('row', { name: '1 Completed Passed' }).waitFor();

  await button('Request stop').click();
  await page.getByText('Stop requested').waitFor();
  await events([runState(4, 'CANCELLED', { errorCode: 'CANCELLED' })]);
  // The end of the run does not settle the cleanup: the notice stays after the cancelled event and
  // goes only once the other computer reports it.
  await page.getByText('PC browser cleanup is still unconfirmed').waitFor();
  await cleanUp();
  await page.getByText('PC browser cleanup is still unconfirmed').waitFor({ state: 'hidden' });
  expect(await button('Request stop').count()).toBe(0);
  expect(
    service.control.requests('POST /api/projects/:projectId/automation-runs/:runId/cancel'),
  ).toHaveLength(1);
});
