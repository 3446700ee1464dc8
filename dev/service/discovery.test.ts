/*
 * Drives app discovery runs end to end against one real service, playing both the user who
 * reserves, answers and cancels and the phone that leases, explores and settles. A run carries a
 * version and an execution epoch, and the phone object keeps its own copy of both as a fence.
 * Changes made from the user's side do not reach that copy, so a test hands them over with adopt
 * before the phone speaks again. Service, records and clock are shared by all the tests, which
 * therefore compare with earlier state or look at the newest records.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { connectExplorer } from './explored-app.fixture.ts';
import { projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
  // Has to follow startService, which supplies the certificate.
  trustCertificate(service.certificate.cert);
});
afterEach(() => {
  // The setting lives in the shared service, so without this reset a question planned by one test
  // would turn up in the runs of the next.
  service.control.explorer.questionAt = null;
});
afterAll(() => service.stop());

type Explorer = Awaited<ReturnType<typeof connectExplorer>>;

/** A run whose session has just begun to explore. */
async function begin({ reserve, drive }: Explorer) {
  const phone = drive((await reserve()).data.run.runId);
  // The lease comes first: it leaves the run PREPARING, and ACTIVATE is what starts the exploring.
  await phone.lease();
  await phone.checkpoint({ command: 'ACTIVATE' });
  return phone;
}
type Phone = Awaited<ReturnType<typeof begin>>;

const at = (expectedRunVersion: number, executionEpoch: number) => ({ expectedRunVersion, executionEpoch });
/**
 * Matches the key alone; a test that cares about the status checks it separately.
 */
const refused = (code: string) => ({ messageKey: `api.error.appDiscovery.${code}` });

/**
 * Puts the question of a decision to the user. requestRef ties it to that decision, and the
 * returned reference is what an answer or an expiry must name.
 */
async function ask(phone: Phone, requestRef: string) {
  const interactionRef = randomUUID();
  await phone.send('interactions', { interactionRef, locale: 'en', source: 'DECISION', requestRef });
  return interactionRef;
}

test('a run goes from its reservation to designs and test cases, with a question on its way', async () => {
  // Decisions count from 1, so the first explore below yields one tap and then stops at the
  // question.
  service.control.explorer.questionAt = 2;
  const explorer = await connectExplorer(service);
  const reservation = await explorer.reserve();
  expect(reservation).toMatchObject({ status: 201, data: { created: true, run: { version: 2 } } });
  const phone = explorer.drive(reservation.data.run.runId);
  expect((await phone.lease()).data).toMatchObject({ status: 'PREPARING', agentSequence: 1 });
  await phone.checkpoint({ command: 'ACTIVATE' });
  const budget = { lastObservationSequence: 0, remainingActions: 150 };
  expect((await phone.send('runtime')).data).toMatchObject(budget);

  const [tap, question] = await phone.explore();
  expect(tap?.decision).toMatchObject({ screen: { title: 'Welcome' }, action: { type: 'TAP' } });
  expect(phone.fence()).toEqual(at(9, 1));
  const interactionRef = await ask(phone, question?.requestRef ?? '');
  // Asking moves the run from version 9 to 10 and the epoch from 1 to 2.
  expect(phone.fence()).toEqual(at(10, 2));
  expect(await phone.run()).toMatchObject({ status: 'WAITING_USER', interaction: { interactionRef } });

  // Each call makes a new idempotencyKey, so the second answer counts as a new request and not as
  // the first one sent again. The expected version stays 10 for both.
  const answer = (text: string | null) =>
    explorer.user('POST', `runs/${phone.runId}/interactions/${interactionRef}/answer`, {
      expectedRunVersion: 10,
      interactionVersion: 1,
      action: 'CONTINUE',
      answer: text,
      idempotencyKey: randomUUID(),
    });
  // A refused answer must leave the run as it was: the next call still expects version 10 and is
  // accepted, which brings the run to 11.
  expect(await answer('my password is moon')).toMatchObject(refused('privacyBlocked'));
  const resolution = { outcome: 'ANSWERED', currentRunVersion: 11, currentStatus: 'PREPARING' };
  expect((await answer(null)).data).toMatchObject(resolution);
  // The answer was sent by the user, so the phone has to be told the new version and epoch before
  // its next call.
  phone.adopt(11, 3);
  // An answered run goes back to PREPARING, so lease and activation are needed again.
  await phone.lease();
  await phone.checkpoint({ command: 'ACTIVATE' });
  // It was 0 before the tap and the question; what was observed then survives the pause and the
  // new epoch.
  expect((await phone.send('runtime')).data.lastObservationSequence).toBe(2);

  const login = (await phone.explore()).at(-1);
  expect(login?.decision?.question).toMatchObject({
    category: 'LOGIN',
    requiredInputs: ['Email', 'Password'],
  });
  const said = await phone.explore();
  // The end refers to the last decision of the exploration, just as a question refers to its own.
  const end = { command: 'FINISH_EXPLORATION', reason: 'DECISION', requestRef: said.at(-1)?.requestRef };
  expect((await phone.checkpoint(end)).data.status).toBe('FINALIZING');
  // Settling confirms the cleanup but does not complete the run; that takes makeAssets.
  expect((await phone.settle()).data).toMatchObject({ status: 'FINALIZING', nativeCleanupConfirmed: true });

  const { records } = service.control;
  // The graph version is a plain number as text, without a kind in front, so Number can compare it
  // before and after.
  const graph = () => records.versions.of({ id: projectId }, 'graph');
  const before = graph();
  expect((await phone.makeAssets()).data).toMatchObject({ status: 'COMPLETED', errorCode: null });
  expect(Number(graph())).toBe(Number(before) + 5);
  const results = (await explorer.user('GET', `runs/${phone.runId}/results`)).data;
  expect(results).toMatchObject({ createdDesigns: 5, createdTestCases: 4, run: { counts: { screens: 5 } } });
  // The project may hold designs from elsewhere, so only the last five of the list are taken, and
  // their titles are checked in order.
  const made = records.designs.where({ projectId }).all().slice(-5);
  expect(made.map(({ title }) => title)).toEqual([
    'Welcome',
    'Choose a place',
    'Departures',
    'Ticket',
    'Sign in',
  ]);
  const picture = `/api/file?key=${encodeURIComponent(made[0]?.imageKey ?? '')}&delivery=url`;
  // The first request is made as a user and yields an address; the plain fetch after it names no
  // user and must still get the picture.
  const { url } = (await service.control.as('seoyeon', 'GET', picture)).data;
  expect(await (await fetch(url)).text()).toContain('welcome');
  // A list in where means any of its values, so this counts the lines that start at one of the
  // five new designs.
  const lines = records.designConnections.where({ sourceDesignId: made.map(({ id }) => id) });
  expect(lines.count()).toBe(5);

  const traces = (await explorer.user('GET', `runs/${phone.runId}/ai-traces?limit=2`)).data;
  expect(traces).toMatchObject({
    hasMore: true,
    events: [{ payload: { kind: 'REQUEST' } }, { sequence: 2 }],
  });
  const { lastEventSequence } = await phone.run();
  // afterSequence is exclusive: if the last event were 40, asking after 39 would return just that
  // one. The array match also fixes the length at one.
  const after = `events?afterSequence=${lastEventSequence - 1}`;
  const { events } = (await explorer.user('GET', `runs/${phone.runId}/${after}`)).data;
  expect(events).toMatchObject([{ eventType: 'DEVICE_CLEANUP_CONFIRMED' }]);
});

test('a cancelled run keeps its results or not, and the same cancel moves it once', async () => {
  const explorer = await connectExplorer(service);
  // Sends one and the same request object twice. The repeat carries the old expected version and
  // the same key, and must still get the first status and cancellation, marked as replayed.
  const cancel = async (phone: Phone, preserveResults: boolean) => {
    const expectedRunVersion = phone.fence().expectedRunVersion;
    const request = { expectedRunVersion, idempotencyKey: randomUUID(), preserveResults };
    const send = () => explorer.user('POST', `runs/${phone.runId}/cancel`, request);
    const first = await send();
    expect(await send()).toMatchObject({
      status: first.status,
      data: { replayed: true, cancellation: first.data.cancellation },
    });
    phone.adopt(first.data.run.version, first.data.run.executionEpoch);
    return first;
  };

  const dropped = await begin(explorer);
  await dropped.explore();
  expect(await cancel(dropped, false)).toMatchObject({
    status: 202,
    data: { run: { status: 'CANCEL_REQUESTED' }, cancellation: { nativeCleanupRequired: true } },
  });
  // The phone has already adopted the new version and epoch, yet a cancelled run takes no more
  // runtime calls from it.
  expect(await dropped.send('runtime')).toMatchObject(refused('versionConflict'));
  expect((await dropped.settle()).data).toMatchObject({ status: 'CANCELLED' });
  const cleanup = { projectId, sessionCleanupConfirmed: true };
  const { sequence } = (await dropped.send('cleanup', cleanup)).data;
  // A repeated cleanup gets the sequence of the first one, so it adds no second event.
  expect((await dropped.send('cleanup', cleanup)).data).toMatchObject({ sequence, replayed: true });

  const partial = { status: 'PARTIAL', completionReason: 'USER_STOPPED' };
  // Starts as NaN so that the check after the loop fails if no round has set it; a 0 would pass
  // unnoticed.
  let createdDesigns = Number.NaN;
  // Both rounds explore the same app. Whatever the first one creates, the second must find it
  // known and create 0 designs, and only the value of the last round is kept.
  for (const _ of ['new', 'known by now']) {
    const kept = await begin(explorer);
    await kept.explore();
    await cancel(kept, true);
    expect((await kept.settle()).data.status).toBe('FINALIZING');
    expect((await kept.makeAssets('SCREENS_ONLY')).data).toMatchObject(partial);
    // The outer parentheses are needed, as a statement that starts with a brace would be read as a
    // block.
    ({ createdDesigns } = (await explorer.user('GET', `runs/${kept.runId}/results`)).data);
  }
  expect(createdDesigns).toBe(0);

  // Reserved but never leased, so there is nothing on a phone to clean up: the cancel ends it at
  // once with 200, where an explored run gets 202 and has to settle first.
  const untouched = explorer.drive((await explorer.reserve()).data.run.runId);
  expect(await cancel(untouched, true)).toMatchObject({
    status: 200,
    data: { run: { status: 'CANCELLED' } },
  });
});

test('after a crash a run is explored on, and nobody else speaks for it', async () => {
  const explorer = await connectExplorer(service);
  const phone = await begin(explorer);
  const { observationRef } = await phone.observe();
  const action = phone.actionOf(await phone.decide(observationRef));
  // Built once, with the fence of this moment, so that both sends are identical. Only the first is
  // granted, which keeps a retry from performing the tap twice.
  const dispatch = { ...phone.fence(), ...action, phase: 'DISPATCHING' };
  expect((await phone.send('actions', dispatch)).data.dispatchGranted).toBe(true);
  expect((await phone.send('actions', dispatch)).data).toMatchObject({
    replayed: true,
    dispatchGranted: false,
  });
  expect(phone.fence()).toEqual(at(6, 1));

  phone.newSession();
  // A new session does not inherit the lease of the crashed one; it has to go through recovery
  // first.
  expect(await phone.lease()).toMatchObject(refused('leaseLost'));
  const purpose = 'EXPLORATION_RECOVERY';
  expect((await phone.send('recovery', { purpose })).data).toMatchObject({ status: 'EXPLORING', purpose });
  // Without the purpose the same call is refused, as the run is still exploring.
  expect(await phone.send('recovery')).toMatchObject(refused('versionConflict'));
  // Recovery takes the run from version 6 and epoch 1 to 7 and 2. Sending the same command again
  // returns that result and moves nothing further.
  const command = { ...phone.fence(), commandRef: randomUUID(), nativeCleanupConfirmed: true };
  const recovered = (await phone.send('exploration-recovery', command)).data;
  expect(recovered).toMatchObject({ status: 'PREPARING', acceptedRunVersion: 7, executionEpoch: 2 });
  const again = (await phone.send('exploration-recovery', command)).data;
  expect(again).toEqual({ ...recovered, replayed: true });
  const { commandRef } = command;
  // Carries the commandRef of the recovery, which shows that the caller is the one who recovered
  // the run; a fresh reference is refused below.
  const runtime = { commandRef, selectedModel: 'vrx/qwen3.8-flash', probeId: explorer.probeId };
  expect((await phone.send('resume-runtime', runtime)).data.reservation.run).toMatchObject({ version: 7 });
  const stranger = { ...runtime, commandRef: randomUUID() };
  expect(await phone.send('resume-runtime', stranger)).toMatchObject(refused('leaseLost'));
  expect((await phone.lease()).data.status).toBe('PREPARING');
  await phone.checkpoint({ command: 'ACTIVATE' });

  const question = (await phone.explore()).at(-1);
  const interactionRef = await ask(phone, question?.requestRef ?? '');
  // Read after ask, since asking moves both numbers.
  const { executionEpoch, expectedRunVersion } = phone.fence();
  // Serves as the commandRef of the recovery and as the idempotencyKey of the answer inside it.
  const answerRef = randomUUID();
  // STOP sends the run to FINALIZING, where CONTINUE in the first test led back to PREPARING.
  const answer = { expectedRunVersion, interactionVersion: 1, action: 'STOP', answer: null };
  const reply = await phone.tell('waiting-recovery', {
    commandRef: answerRef,
    executionEpoch,
    nativeCleanupConfirmed: true,
    interactionRef,
    answer: { ...answer, idempotencyKey: answerRef },
  });
  expect(reply.data.resolution).toMatchObject({ outcome: 'ANSWERED', status: 'FINALIZING' });
});

test('a phone is held by one user of it at a time, and by a silent one for a while only', async () => {
  const explorer = await connectExplorer(service);
  const { agent, reserve, reservation, user } = explorer;
  // One body for several posts: repeated as it is, it finds the existing run with 200; with
  // another packageSnapshot under the same key it is a conflict.
  const start = reservation();
  const first = (await user('POST', 'runs', start)).data;
  expect(await user('POST', 'runs', start)).toMatchObject({ status: 200, data: { created: false } });
  expect(await user('POST', 'runs', { ...start, packageSnapshot: 'other.app' })).toMatchObject({
    status: 409,
  });
  const { idempotencyKey } = start;
  const found = (await user('POST', 'runs/lookup', { idempotencyKey })).data;
  expect(found).toMatchObject({ found: true, selection: { deviceId: agent.deviceId } });

  expect(await reserve()).toMatchObject(refused('deviceBusy'));
  expect((await agent.claim()).reason).toBe('DISCOVERY_ACTIVE');
  const inspect = { projectId, agentId: agent.agentId, deviceId: agent.deviceId };
  // A function, because the same attempt is made twice: 409 while the run holds the phone, 200
  // once its lease has run out.
  const inspected = () =>
    service.control.as('seoyeon', 'POST', '/api/mobile-automation/inspect-sessions', inspect);
  expect((await inspected()).status).toBe(409);

  // Replacing cancels the first run, which frees the phone for the new one.
  const phone = explorer.drive((await reserve({ replaceExistingDiscovery: true })).data.run.runId);
  expect((await user('GET', `runs/${first.run.runId}`)).data.status).toBe('CANCELLED');
  await phone.lease();
  // 46 seconds of silence are enough to lose the lease.
  service.control.advance(46_000);
  expect(await phone.checkpoint({ command: 'ACTIVATE' })).toMatchObject(refused('leaseLost'));
  expect((await inspected()).status).toBe(200);
  // The inspection now holds the phone, so the silent run cannot take it back and no new one can
  // be reserved. The run itself is not ended by this and stays PREPARING.
  expect(await phone.lease()).toMatchObject(refused('deviceBusy'));
  expect(await reserve()).toMatchObject(refused('deviceBusy'));
  expect((await phone.run()).status).toBe('PREPARING');
});

test('a question that nobody answers ends the exploration', async () => {
  // The very first decision is the question, so explore returns it at once.
  service.control.explorer.questionAt = 1;
  const explorer = await connectExplorer(service);
  const phone = await begin(explorer);
  const [question] = await phone.explore();
  const interactionRef = await ask(phone, question?.requestRef ?? '');
  service.control.advance(30 * 60_000);
  // Half an hour of silence is far beyond the lease, so the phone takes it again before it reports
  // the expiry.
  await phone.lease();
  // An expiry has no action from the user, and the run goes on to FINALIZING instead of back to
  // exploring.
  const expiry = await phone.send(`interactions/${interactionRef}/expire`, { interactionVersion: 1 });
  expect(expiry.data).toMatchObject({ outcome: 'EXPIRED', action: null, status: 'FINALIZING' });
});
