import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';
import { systemClock } from './run/clock.ts';

const site = openExplorationSite();
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: 1, screenLimit: 2 });
});
afterEach(() => void vi.restoreAllMocks());

/** A run whose first decision is a question about the app's login form. */
async function askForLogin() {
  const exploration = await site.exploreFrom({ trail: [{ screen: 'tonight' }, { screen: 'login' }] });
  const { reach, answer, run, controller } = exploration;
  const { question } = await reach('WAITING_USER');
  if (!question) throw new Error('No question');
  const reply = (...[action, localInputs]: [Parameters<typeof answer>[2], Parameters<typeof answer>[3]?]) =>
    answer(run, question.interactionRef, action, localInputs);
  const write = (text: string) =>
    controller.answer(run, question.interactionRef, {
      expectedRunVersion: site.control.records.discoveryRuns.find(run.runId)?.version ?? 0,
      interactionVersion: 1,
      action: 'CONTINUE',
      answer: text,
      idempotencyKey: randomUUID(),
    });
  return { ...exploration, question, reply, write };
}

const email = 'emma@dalmuri.example';
const password = 'Moon-over-Busan-7';
const login = [
  { id: 'field-0', value: email },
  { id: 'field-1', value: password },
];

test('what the user gives for a login form is typed on the phone, and nowhere else to be found', async () => {
  const { phone, question, reply, run, reach, controller } = await askForLogin();
  expect(question.inputFields).toMatchObject([
    { id: 'field-0', type: 'email' },
    { id: 'field-1', type: 'password' },
  ]);
  for (const wrong of [
    login.slice(0, 1),
    [{ id: 'field-0', value: 'emma' }, login[1]],
    [login[0], login[0]],
  ]) {
    await expect(reply('CONTINUE', wrong as typeof login)).rejects.toMatchObject({ code: 'INPUT_INVALID' });
  }
  await expect(reply('SKIP', login)).rejects.toMatchObject({ code: 'INPUT_INVALID' });

  phone.behave({ setValue: { lastsMs: 500 } });
  await reply('CONTINUE', login);
  await vi.waitFor(() => expect(phone.commands.at(-1)?.element).toBe('login_password'));
  expect(site.control.records.discoveryRuns.find(run.runId)?.status).toBe('PREPARING');
  await reach('FINISHED');
  expect(phone.taps[0]).toBe('login_button');
  expect(phone.state?.kept.isSignedIn).toBe(true);
  const told = JSON.stringify([site.control.requests(), controller.getState()]);
  for (const secret of [email, password]) expect(told).not.toContain(secret);
});

test('a form that has changed is left to the user, who is told', async () => {
  const { phone, reply, reach, question } = await askForLogin();
  phone.touch({ typed: { login_email: 'haruto@dalmuri.example' } });
  await reply('CONTINUE', login);
  const next = await vi.waitFor(async () => {
    const state = await reach('WAITING_USER');
    expect(state.question?.interactionRef).not.toBe(question.interactionRef);
    return state.question;
  });
  expect(next).toMatchObject({ inputResult: 'FAILED', inputFields: [] });
  expect(phone.commands.map(({ name }) => name)).not.toContain('setValue');
});

test('a form that stays after the login is not looked at: it shows what was typed', async () => {
  const { phone, run, reply, reach, question } = await askForLogin();
  const seen = () => site.control.records.observedScreens.where({ runId: run.runId }).count();
  const before = seen();
  await reply('CONTINUE', [
    { id: 'field-0', value: email },
    { id: 'field-1', value: 'wrong' },
  ]);
  const next = await vi.waitFor(async () => {
    const state = await reach('WAITING_USER');
    expect(state.question?.interactionRef).not.toBe(question.interactionRef);
    return state.question;
  });
  expect(next).toMatchObject({ inputResult: 'APPLIED', inputFields: [] });
  expect([phone.taps, seen()]).toEqual([['login_button'], before]);
});

test.each([
  ['SKIP', 'COMPLETED'],
  ['STOP', 'PARTIAL'],
] as const)(
  'after a refused answer the question stays open, and %s leads to a run that is %s',
  async (action, outcome) => {
    const { write, reply, reach, controller } = await askForLogin();
    await expect(write('my password is moon')).rejects.toMatchObject({ code: 'PRIVACY_BLOCKED' });
    expect(controller.getState().phase).toBe('WAITING_USER');
    await reply(action);
    expect(await reach('FINISHED')).toMatchObject({ outcome, errorCode: null });
  },
);

const proving = 'POST /api/projects/:projectId/app-discovery/model-probes';

test.each([
  ['away', 'AI_UNAVAILABLE', 'CONTINUE', 'COMPLETED'],
  ['gone', 'MODEL_UNAVAILABLE', 'STOP', 'PARTIAL'],
] as const)(
  'a model that is %s (%s) when the user answers %s costs nothing that was explored',
  async (_, code, action, outcome) => {
    const { reply, reach } = await askForLogin();
    onTestFinished(site.control.refuseExploration(proving, code));
    await reply(action);
    expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome, errorCode: null });
  },
);

test('a laptop that is closed right after an answer costs nothing that was explored', async () => {
  const { reply, reach } = await askForLogin();
  onTestFinished(site.control.holdReply(proving, 60_000, { times: 1 }));
  const before = site.control.requests(proving).length;
  await reply('SKIP');
  await vi.waitFor(() => expect(site.control.requests(proving).at(before)?.status).toBe(200));
  // When it wakes up, its connections are gone, and the model's proof has run out.
  site.control.advance(1_200_000);
  site.control.cutOff()();
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'COMPLETED' });
});

test('an answer that comes when the time for exploring is over leads to the results', async () => {
  const { run, reply, reach } = await askForLogin();
  site.useUpTime(run.runId);
  await reply('CONTINUE');
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'PARTIAL', errorCode: null });
});

test('a question that nobody answers ends the exploration, and what was seen is kept', async () => {
  const { reach, run } = await site.exploreFrom({});
  // From here on, so that only the question runs out of time and not the exploring.
  const after = systemClock.after;
  vi.spyOn(systemClock, 'after').mockImplementation((ms, callback) =>
    after(ms > 600_000 ? 200 : ms, callback),
  );
  expect(await reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({ outcome: 'PARTIAL', errorCode: null });
  const { interaction } = site.control.records.discoveryRuns.find(run.runId) ?? {};
  expect(interaction?.status).toBe('EXPIRED');
});
