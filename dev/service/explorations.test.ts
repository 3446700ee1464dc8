/*
 * Plays the desktop's part in exploring an app, from reserving a run to its end, and checks what
 * the service answers at each step. The first test counts the run's version and epoch through one
 * action, one question and its answer; the second follows the explorer's decisions until it
 * reports that it is complete. Both tests share one service, so each sets the explorer's
 * questionAt before it connects. A run has to be leased and activated before it takes
 * observations, and again after a question is answered.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectExplorer } from './explored-app.fixture.ts';
import { type Service, startService } from './service.ts';
import { trustCertificate } from './trust.ts';

let service: Service;
beforeAll(async () => {
  service = await startService();
  // The certificate belongs to the service that was just started, so this can't come earlier.
  trustCertificate(service.certificate.cert);
});
afterAll(() => service.stop());

const finish = { command: 'FINISH_EXPLORATION', reason: 'DECISION' };

test('a run is explored with a question to the user, and each write moves it by one', async () => {
  service.control.explorer.questionAt = 2;
  const { user, reserve, drive } = await connectExplorer(service);
  const reservation = await reserve();
  // A new run is at version 2, which is also where the fence of drive begins.
  expect(reservation).toMatchObject({ status: 201, data: { created: true, run: { version: 2 } } });
  const phone = drive(reservation.data.run.runId);
  // Compares the fence that the phone took over from the service's replies, not the run as stored.
  const at = (version: number, epoch: number) =>
    expect(phone.fence()).toEqual({ expectedRunVersion: version, executionEpoch: epoch });

  expect((await phone.lease()).data).toMatchObject({ status: 'PREPARING', agentSequence: 1 });
  await phone.checkpoint({ command: 'ACTIVATE' });
  at(3, 1);
  expect((await phone.send('runtime')).data).toMatchObject({
    lastObservationSequence: 0,
    remainingActions: 150,
  });
  const first = await phone.observe(1);
  expect(first.uploaded).toBe(true);
  const tap = await phone.decide(first.observationRef);
  expect(tap.decision).toMatchObject({
    kind: 'ACTION',
    screen: { title: 'Welcome' },
    action: { type: 'TAP' },
  });
  const action = phone.actionOf(tap);
  const granted = await phone.send('actions', { ...action, phase: 'DISPATCHING' });
  expect(granted.data.dispatchGranted).toBe(true);
  // The observation, the decision and the dispatch bring the version from 3 to 6.
  at(6, 1);
  phone.perform(tap);
  const { observationRef } = await phone.observe(2);
  // Same action as before with another phase, so the service answers with the transition it
  // already had and grants no second dispatch.
  const seen = { ...action, phase: 'OBSERVED', afterObservationRef: observationRef };
  expect((await phone.send('actions', seen)).data).toMatchObject({
    dispatchGranted: false,
    transitionRef: granted.data.transitionRef,
  });
  const question = await phone.decide(observationRef);
  expect(question.decision?.question?.category).toBe('NAVIGATION_HELP');
  const interactionRef = randomUUID();
  const asked = { interactionRef, locale: 'en', source: 'DECISION', requestRef: question.requestRef };
  await phone.send('interactions', asked);
  // Four more steps, the observation, the report on the action, the decision and the question,
  // lead from 6 to 10. Asking the user also starts a new epoch.
  at(10, 2);
  expect(await phone.run()).toMatchObject({ status: 'WAITING_USER', interaction: { interactionRef } });

  const answer = { expectedRunVersion: 10, interactionVersion: 1, action: 'CONTINUE', answer: null };
  const reply = (more: object) =>
    user('POST', `runs/${phone.runId}/interactions/${interactionRef}/answer`, {
      ...answer,
      idempotencyKey: randomUUID(),
      ...more,
    });
  // An answer that is refused leaves the run alone: the next reply still expects version 10 and is
  // accepted.
  const secret = await reply({ answer: 'my password is moon' });
  expect(secret.messageKey).toBe('api.error.appDiscovery.privacyBlocked');
  const { data: resolution } = await reply({});
  expect(resolution).toMatchObject({
    outcome: 'ANSWERED',
    currentRunVersion: 11,
    currentStatus: 'PREPARING',
  });
  // The user's answer doesn't pass through the phone's send, so its fence would stay at version 10
  // and epoch 2 unless it is set here.
  phone.adopt(11, 3);
  expect((await phone.lease()).data.status).toBe('PREPARING');
  await phone.checkpoint({ command: 'ACTIVATE' });
  expect((await phone.send('runtime')).data.lastObservationSequence).toBe(2);
});

test('the explorer sees every kind of screen once, asks for the login and then finds nothing new', async () => {
  // Clears the 2 that the first test left on the shared service.
  service.control.explorer.questionAt = null;
  const { reserve, drive } = await connectExplorer(service);
  const phone = drive((await reserve()).data.run.runId);
  await phone.lease();
  await phone.checkpoint({ command: 'ACTIVATE' });
  const said: string[] = [];
  let sequence = 1;
  let { observationRef } = await phone.observe(sequence);
  for (;;) {
    const receipt = await phone.decide(observationRef, 'ko');
    const { kind, action, question, screen, rationale } = receipt.decision ?? {};
    said.push(`${screen?.title}: ${action?.type ?? question?.category ?? kind} (${rationale})`);
    if (kind === 'COMPLETE') {
      await phone.checkpoint({ ...finish, requestRef: receipt.requestRef });
      break;
    }
    // The question is not put to any user here; the phone looks again and asks for another
    // decision.
    if (kind === 'ASK_USER') {
      sequence += 1;
      ({ observationRef } = await phone.observe(sequence));
      continue;
    }
    const report = phone.actionOf(receipt);
    await phone.send('actions', { ...report, phase: 'DISPATCHING' });
    phone.perform(receipt);
    sequence += 1;
    ({ observationRef } = await phone.observe(sequence));
    await phone.send('actions', { ...report, phase: 'OBSERVED', afterObservationRef: observationRef });
  }
  // Five is the number of screens in the fixture's app, so none was missed and none counted twice.
  expect(await phone.run()).toMatchObject({ status: 'FINALIZING', counts: { screens: 5 } });
});
