/*
 * Gives a sample test case a web script of its own, runs it against the pickup page through the
 * interface, and judges the result from the service's records. The script has to be added before
 * the start is read, since the request's script id is what later finds the run.
 */
import { expect, test } from 'vitest';
import { addWebScript } from '../../dev/service/resources/web-automation/scripts/script-versions.ts';
import { limits } from '../../dev/service/resources/web-automation/scripts/write-script.ts';
import { readStart } from '../../dev/service/web-run-start.fixture.ts';
import type { WebAction, WebLocator } from '../../shared/contracts/web-runs/web-script.ts';
import { startApplication } from '../harness/start-application.ts';
import { allowLocalAddress, openWebRun, startWebRun } from './web-run.fixture.ts';

/**
 * The conditional type makes Omit work on each kind of action by itself. Omit on the whole union
 * would keep only the keys that all actions share, and fields such as "url" or "pixels" would be
 * lost.
 */
type Step = WebAction extends infer Action
  ? Action extends WebAction
    ? Omit<Action, 'id' | 'tcStepId'>
    : never
  : never;

const labelled = (value: string): WebLocator => ({ by: 'label', value });
const status: WebLocator = { by: 'css', value: '[role=status]' };
const ready: WebLocator = { by: 'css', value: '#ready' };

/**
 * The steps build on each other: the last text repeats the address filled in and the pier selected
 * above, so a change to either value has to be made there too.
 */
const steps: Step[] = [
  { action: 'navigate', url: '/pickup' },
  { action: 'assertVisible', target: { by: 'role', role: 'heading', name: 'Pick it up' } },
  { action: 'fill', target: labelled('Email'), value: { kind: 'literal', text: 'minji@dalmuri.example' } },
  { action: 'assertText', target: labelled('Email'), expected: 'minji@dalmuri.example' },
  { action: 'selectOption', target: labelled('Pier'), value: 'Pier 3' },
  { action: 'click', target: labelled('I agree to the rules of the pier') },
  { action: 'scroll', direction: 'DOWN', pixels: 2000 },
  { action: 'assertText', target: ready, expected: 'Two things are ready for you' },
  { action: 'click', target: { by: 'role', role: 'button', name: 'Send' } },
  { action: 'assertUrl', expected: '/pickup/done' },
  {
    action: 'assertText',
    target: status,
    expected: 'We write to minji@dalmuri.example when it is at Pier 3',
  },
];

test('a site that draws its own fields and answers late is tested as a user would use it', async () => {
  const { page, service } = await startApplication({ signedIn: 'seoyeon' });
  const { records } = service.control;
  const testCase = records.testCases.where({ title: 'The plan of the pier stays on the page' }).first();
  const environment = records.testEnvironments.where({}).first();
  const tcSteps = records.testCaseSteps.where({ testCaseId: testCase?.id ?? '' }).all();
  if (!testCase || !environment) throw new Error('The sample lacks the test case');
  addWebScript(records, testCase, environment, {
    schemaVersion: 1,
    limits,
    steps: steps.map((step, index): WebAction => {
      // Actions beyond the last test case step are tied to that last step. With three steps, the
      // fourth to the eleventh action all carry the third one's id.
      const tcStepId = (tcSteps[index] ?? tcSteps.at(-1))?.id ?? '';
      return { id: `action-${index + 1}`, tcStepId, ...step };
    }),
  });
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  const { request } = await readStart(service, '/pickup');
  await allowLocalAddress(page, () => startWebRun(page, { ...request, captureEvidence: true }));
  // A function and not a value, so that each poll looks the run up anew; before the start there is
  // none to find.
  const run = () => records.webRuns.where({ scriptId: request.scriptId }).first();
  await openWebRun(page, service, run()?.id ?? '');
  // Status and verdict are checked only once the cleanup is confirmed, which is polled because it
  // comes some time after the page has opened.
  await expect.poll(() => run()?.cleanupConfirmed).toBe(true);
  expect(run()).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED' });
});
