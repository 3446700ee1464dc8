/*
 * Checks how scripts come from a model, how they depend on an environment, and that the sample's
 * runs can be reviewed. `prepare` finds a test case, makes sure that it has a record, and hands
 * back functions that read the setup and ask for a script. Thinking time passes on the service's
 * clock, which the tests move by hand. They share one service and depend on their order: the third
 * renames and then disables an environment that the first two use.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebRunReviewView } from '../../renderer/core/data/web-runs/web-review-records.ts';
import { WebExecutionSetup } from '../../shared/contracts/web-runs/web-execution-setup.ts';
import { projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.stop());

/**
 * Paths are relative to the project. The record in `prepare` is created outside of it and
 * therefore goes through `control.as` directly.
 */
const ask = async (method: string, path: string, body?: object) =>
  service.control.as('seoyeon', method, `/api/projects/${projectId}/${path}`, body);

const title = 'The desk opens for whoever works there';

/** However slow this machine is, the model is not done before `beDone`. */
const keepThinking = () => service.control.advance(-3_600_000);
/**
 * Makes up for `keepThinking` and adds three seconds: 3 603 000 - 3 600 000 = 3000 ms. Called
 * without it, this would move the clock ahead by more than an hour.
 */
const beDone = () => service.control.advance(3_603_000);

/** The record of a test case, how it can be run, and a model to ask for another script. */
async function prepare(wantedTitle = title) {
  const { testCases, testRecords, testRunners } = service.control.records;
  const testCase = testCases.where({ projectId, title: wantedTitle }).first();
  const testCaseId = testCase?.id ?? '';
  const runner = testRunners.where({ projectId, name: 'Staging' }).first();
  const place = { projectId, testRunnerId: runner?.id, testCaseId };
  // Creates a record only if there is none, so preparing the same test case again in a later test
  // reuses it.
  if (testRecords.where({ testCaseId }).count() === 0) {
    await service.control.as('seoyeon', 'POST', '/api/milestone-testcase-records', place);
  }
  const recordId = testRecords.where({ testCaseId }).first()?.id;
  // A function and not a value, so that a test can compare the setup before and after a change.
  const setup = async () =>
    WebExecutionSetup.parse((await ask('GET', `web-execution-setup?recordId=${recordId}`)).data);
  const [environment] = (await setup()).environments;
  const environmentId = environment?.id;
  // Asks for the current hashes on each call, as the request has to name the source and
  // environment it was made for. `more` comes last, so a test can fix the key or leave out the
  // credential fields.
  async function generate(more?: object) {
    const known = await ask(
      'GET',
      `web-script-generations?testCaseId=${testCaseId}&environmentId=${environmentId}`,
    );
    const { models, sourceHash, environmentHash } = known.data;
    return ask('POST', 'web-script-generations', {
      testCaseId,
      environmentId,
      expectedSourceHash: sourceHash,
      expectedEnvironmentHash: environmentHash,
      model: models[0],
      instructions: '',
      credentialFields: ['username', 'password'],
      locale: 'en',
      idempotencyKey: randomUUID(),
      ...more,
    });
  }
  return { recordId, setup, environment, generate };
}

test('a script is there once the model has thought, and not if nobody waited for it', async () => {
  const { setup, generate } = await prepare();
  const before = await setup();
  // Chosen here so that the job can be looked up by its key while the reply with its id is still
  // held back.
  const idempotencyKey = randomUUID();
  const gate = Promise.withResolvers<void>();
  // Holds one reply only; the second generation further down is answered at once.
  service.control.holdReply('POST /api/projects/:projectId/web-script-generations', gate.promise, {
    times: 1,
  });
  // Not awaited yet: the reply waits for the gate, which opens only after the job was found, so
  // waiting here would never end.
  const held = generate({ idempotencyKey, instructions: 'Press "Sign out"' });
  const find = () => ask('GET', `web-script-generations/by-key/${idempotencyKey}`);
  await expect.poll(async () => (await find()).status).toBe(200);
  gate.resolve();
  const { data: job } = await held;
  expect(job).toMatchObject({ status: 'GENERATING', scriptId: null, completedAt: null });
  keepThinking();
  // A job that is still thinking leaves the setup as it was, without a half-made script.
  expect(await setup()).toEqual(before);
  beDone();
  const { data: done } = await find();
  expect(done).toMatchObject({ id: job.id, status: 'REVIEW_REQUIRED', providerCalls: 1 });
  const { scripts } = await setup();
  // The new script stands first in the list and is the current one.
  expect(scripts[0]).toMatchObject({ id: done.scriptId, hash: done.scriptHash, current: true });
  expect(scripts[0]?.definition.steps.map(({ action }) => action)).toContain('click');
  expect((await ask('GET', `web-script-generations/by-key/${randomUUID()}`)).status).toBe(404);

  const { data: unwanted } = await generate();
  keepThinking();
  const cancel = () => ask('DELETE', `web-script-generations/${unwanted.id}`);
  expect((await cancel()).data.status).toBe('CANCELLED');
  beDone();
  // The time at which the model would have been done has passed, yet the job stays cancelled and
  // brings no script.
  expect((await cancel()).data).toMatchObject({ status: 'CANCELLED', scriptId: null });
  expect((await setup()).scripts).toEqual(scripts);
});

test('what the model cannot tell from the test case is asked back', async () => {
  const { generate } = await prepare();
  const unclear = await prepare('A bed for tonight is held after three choices');
  // Two ways to be unclear: a test case asked for without credential fields, and another whose own
  // text leaves something open.
  for (const { data } of [await generate({ credentialFields: [] }), await unclear.generate()]) {
    // The same three seconds that `beDone` adds on balance; here nothing held the clock back
    // before.
    service.control.advance(3000);
    const { data: done } = await ask('GET', `web-script-generations/${data.id}`);
    expect(done).toMatchObject({ status: 'NEEDS_INPUT', scriptId: null });
  }
});

test('a changed environment outdates its scripts, and a disabled one is gone', async () => {
  const { recordId, setup, environment } = await prepare();
  // What remains after the id and both versions are taken out is the configuration, which can be
  // sent back for a change or for a new environment.
  const { id, version: expectedVersion, schemaVersion: _, ...config } = environment ?? {};
  const change = (more: object) =>
    ask('PATCH', `web-execution-setup/environments/${id}`, {
      recordId,
      expectedVersion,
      config: { ...config, name: 'Staging two' },
      disabled: false,
      ...more,
    });
  expect((await change({})).data.environment).toMatchObject({ version: 2, name: 'Staging two' });
  // The second call still names the version from before the first, which has since become 2.
  expect((await change({})).messageKey).toBe('api.error.webRun.conflict');
  // Scripts made for the earlier version no longer count as current.
  expect((await setup()).scripts.map(({ current }) => current)).not.toContain(true);
  await change({ expectedVersion: 2, disabled: true });
  expect((await setup()).environments).toEqual([]);

  // The id is chosen by the sender and stays the same in both calls, so adding twice gives the
  // same reply and not a second environment.
  const added = { recordId, id: randomUUID(), config };
  const add = () => ask('POST', 'web-execution-setup', added);
  const created = await add();
  expect(created.data).toMatchObject({ id: added.id, version: 1 });
  expect(await add()).toEqual(created);
});

test('every run of the sample can be reviewed', async () => {
  const reasons: unknown[] = [];
  for (const { id } of service.control.records.webRuns.where({ projectId }).all()) {
    const { data } = await ask('GET', `automation-runs/${id}/review`);
    reasons.push(WebRunReviewView.parse(data).blockingReason);
  }
  // One entry for each run, in the order in which the records list them; null means that nothing
  // blocks the review. A run added to the sample changes this list.
  expect(reasons).toEqual(['REVIEW_REQUIRED', null, 'REVIEW_REQUIRED']);
});
