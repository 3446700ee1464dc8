/*
 * The tests play a whole life of a left run: setUp starts a service of its own for the test and a
 * computer that explores against it, crash kills that computer while an answer is held back, and
 * comeBack opens an engine on what the restart finds. Each test then drives the engine's recovery
 * and checks three sides of it: the state the controller reports, the records of the service, and
 * the consents that were asked. The automation server and the device folder are shared by the
 * tests, so what one test leaves there the next one may meet.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { openDevices } from '../../../dev/devices/devices.ts';
import { startService } from '../../../dev/service/service.ts';
import { trustCertificate } from '../../../dev/service/trust.ts';
import { openExploringComputer } from '../../../dev/test/exploring-computer.ts';
import { selectedModel } from '../../../dev/test/exploring-engine.ts';
import { startAutomation } from '../../../dev/test/start-automation.ts';
import { DISCOVERY_LIMITS } from '../../../shared/contracts/discovery/discovery-limits.ts';
import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';

/**
 * The service also keeps its certificate here, so the folder has to outlive every test and is
 * removed in afterAll.
 */
const folder = mkdtempSync(join(tmpdir(), 'vostrel-left-runs-'));
const devices = openDevices(folder);

/**
 * Assigned in beforeAll, so setUp can read its origin inside a test but not while the file loads.
 */
let automation: Awaited<ReturnType<typeof startAutomation>>;
beforeAll(async () => {
  automation = await startAutomation(devices.environment.ANDROID_SDK_ROOT);
});
// The server stops before the folder goes, because it was started with the SDK root of the devices
// opened there.
afterAll(async () => {
  await automation.stop();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The routes are given as patterns with their parameter names, not with real ids, since the
 * control of the service counts, delays and holds requests by pattern.
 */
const agentPath = 'POST /api/mobile-automation/agents/discovery-runs/:runId';
const reservation = 'POST /api/projects/:projectId/app-discovery/runs';
/** After the first action was done on the phone, before the service hears of it. */
const middleOfAction = { at: `${agentPath}/images/upload-url`, nth: 2 };
const isGone = { phase: 'FINISHED', outcome: 'CANCELLED', cleanupConfirmed: true, errorCode: null };
const stillLeft = { phase: 'RECOVERY_REQUIRED', errorCode: 'ACTION_UNKNOWN' };

/**
 * The questionAt of null means a run without a question; a number has the explorer ask one.
 */
async function setUp({ questionAt = null as number | null } = {}) {
  const service = await startService({ certificateFolder: folder });
  // Registered straight after the start, so the service also stops when a later step of the set-up
  // throws.
  onTestFinished(() => service.stop());
  trustCertificate(service.certificate.cert);
  const { control } = service;
  Object.assign(control.explorer, { screenLimit: 3, questionAt });
  const computer = await openExploringComputer(service, devices, automation.origin);
  const { selection, openEngine, restart, exploreElsewhere } = computer;

  // Takes the last record, so a test that crashes two fresh runs gets the newer one after the
  // second crash. It throws rather than hand on undefined, which would make later comparisons
  // meaningless.
  const readRun = () => {
    const run = control.records.discoveryRuns.where({}).all().at(-1);
    if (!run) throw new Error('No run was reserved');
    return run;
  };
  /** The application after a restart, and the run that it finds. */
  const comeBack = () => ({
    engine: openEngine(restart()),
    run: { projectId: selection.projectId, runId: readRun().id },
  });
  /** Kills the application while it waits for the nth answer of a route, before or after the work behind it. */
  async function crash({ at, nth = 1, isDone = false, left }: Crash) {
    // A promise that never settles: the answer stays away until the process is dead.
    const never = new Promise<never>(() => {});
    // An earlier crash in the same test may have used the route already. With 2 requests before
    // and nth 2, the one to wait for is at index 3.
    const before = control.requests(at).length;
    const release = isDone ? control.holdReply(at, never) : control.delay(at, never);
    // With nth 2, one delay of zero is spent on the first request, so the endless hold meets the
    // second.
    if (nth > 1) control.delay(at, 0, { times: nth - 1 });
    const { kill } = exploreElsewhere(left);
    // A recorded request is enough for a crash before the work. With isDone it must also have a
    // status, or the kill could come before the service has finished its part.
    await vi.waitFor(() => {
      const request = control.requests(at)[before + nth - 1];
      expect(request && (!isDone || request.status)).toBeTruthy();
    });
    // The kill has to come before the release, or the application could still receive the answer
    // and go on.
    await kill();
    release();
    return comeBack();
  }
  /** As when the automation server has ended with the application. */
  async function endSessions(): Promise<void> {
    // The server is shared, so the sessions are filtered by the serial of this computer's phone
    // before any is deleted.
    const reply = await fetch(`${automation.origin}/appium/sessions`);
    const { value } = (await reply.json()) as { value: { id: string; capabilities: { udid: string } }[] };
    for (const { id, capabilities } of value)
      if (capabilities.udid === computer.serial)
        await fetch(`${automation.origin}/session/${id}`, { method: 'DELETE' });
  }
  return { ...computer, control, readRun, comeBack, crash, endSessions };
}
/**
 * The nth counts from 1, and left names a run to go on with instead of starting a fresh one.
 */
type Crash = { at: string; nth?: number; isDone?: boolean; left?: DiscoveryRunRef };

/**
 * A function, so that each cancellation gets a key of its own.
 */
const discard = () => ({ idempotencyKey: randomUUID(), preserveResults: false });

// In the first case the recovery was adopted and no session had begun, so the same command is
// repeated, the reservation is taken up again and one consent is enough. In the second a session
// is open on the phone: it needs a cleanup with its own consent, and the adopted recovery is
// followed by a new command, which makes 2 different bodies.
test.each([
  { again: 'before its lease', at: `${agentPath}/lease`, asked: ['discovery'], recoveries: 1 },
  {
    again: 'with a session on the phone',
    at: `${agentPath}/checkpoint`,
    asked: ['discovery-recovery', 'discovery'],
    recoveries: 2,
  },
])(
  'explores on after a crash in the middle of an action, a lost answer and another crash $again',
  async ({ at, asked, recoveries }) => {
    const { crash, control } = await setUp();
    const { engine, run } = await crash(middleOfAction);
    expect(engine.controller.getState()).toMatchObject({ ...stillLeft, ...run });
    // The service carries out the command but its answer is lost, so the journal has a request
    // without a receipt and the next attempt must send that request again.
    control.loseReply(`${agentPath}/exploration-recovery`, { times: 1 });
    await engine.resume(run);
    expect(await engine.finish()).toMatchObject({ phase: 'RECOVERY_REQUIRED', ...run });

    const { engine: next } = await crash({ at, left: run });
    await next.resume(run);
    expect(await next.finish()).toMatchObject({ outcome: 'COMPLETED', cleanupConfirmed: true, ...run });
    expect(next.asked).toEqual(asked);
    const commands = control.requests(`${agentPath}/exploration-recovery`).map(({ body }) => body);
    // Bodies are compared as text, so a repeated command counts as the same one only if nothing in
    // it has changed.
    expect(new Set(commands.map((command) => JSON.stringify(command))).size).toBe(recoveries);
    // The action that the crash cut off stays UNKNOWN for good. The set ignores how many actions
    // followed, yet fails if there were none.
    const [cutOff, ...others] = control.records.discoveryTransitions.where({}).values('phase');
    expect([cutOff, new Set(others)]).toEqual(['UNKNOWN', new Set(['OBSERVED'])]);
  },
);

// In the last row the user's time is up before the answer arrives, so CONTINUE no longer leads to
// more exploring.
test.each([
  { action: 'CONTINUE', outcome: 'COMPLETED', reason: 'EXPLORATION_COMPLETE' },
  { action: 'SKIP', outcome: 'COMPLETED', reason: 'EXPLORATION_COMPLETE' },
  { action: 'STOP', outcome: 'PARTIAL', reason: 'USER_STOPPED' },
  { action: 'CONTINUE', isLate: true, outcome: 'PARTIAL', reason: 'LIMIT_REACHED' },
] as const)(
  'answers the question that was open in a crash with $action: $reason',
  async ({ action, outcome, reason, ...given }) => {
    const { crash, control, readRun } = await setUp({ questionAt: 2 });
    // Killed after the service has stored the question, so the run that is read next has an
    // interaction to answer.
    const { engine, run } = await crash({ at: `${agentPath}/interactions`, isDone: true });
    const { version, executionEpoch, interaction } = readRun();
    if ('isLate' in given) control.advance(DISCOVERY_LIMITS.userWaitMs);
    // Built once and sent twice: the second attempt still names the run version from before the
    // first, although the service may have moved on by then.
    const answer = {
      ...run,
      expectedRunVersion: version,
      executionEpoch,
      interactionRef: interaction?.interactionRef ?? '',
      interactionVersion: 1,
      action,
      answer: null,
    };
    control.loseReply(`${agentPath}/waiting-recovery`, { times: 1 });
    await engine.controller.resumeWaiting(answer);
    const { waitingRecovery } = await engine.finish();
    // The choice is kept while accepted stays null, because the receipt never arrived.
    expect(waitingRecovery).toMatchObject({ choice: { action }, accepted: null, adopted: false });

    await engine.controller.resumeWaiting(answer);
    expect(await engine.finish()).toMatchObject({ outcome, cleanupConfirmed: true });
    expect(readRun()).toMatchObject({ status: outcome, completionReason: reason });
    // Each attempt asks for the waiting recovery again. CONTINUE and SKIP then ask for exploring
    // as well, while a run that ends as PARTIAL needs no further consent.
    const goesOn = outcome === 'COMPLETED';
    const purpose = 'discovery-waiting-recovery';
    expect(engine.asked).toEqual([purpose, purpose, ...(goesOn ? ['discovery'] : [])]);
  },
);

test('goes on with the results of a run that were being made, and makes none twice', async () => {
  const { crash, control, readRun } = await setUp();
  const apply = `${agentPath}/asset-batches/:batchRef/apply`;
  // The batch is applied at the service but the application never learns of it, which is where a
  // careless repeat would make the results twice.
  const { engine, run } = await crash({ at: apply, isDone: true });
  const { designs, testCases } = control.records;
  const count = () => [designs.where({}).count(), testCases.where({}).count()];
  const before = count();
  // Taken before the clock moves, so the work starts with a proof that is already ten minutes old.
  const probeId = await engine.probe();
  // Results may take longer than a proof of the model lasts.
  control.advance(600_000);
  await engine.controller.resumeAssets({ ...run, selectedModel, probeId });
  expect(await engine.finish()).toMatchObject({ outcome: 'COMPLETED', cleanupConfirmed: true });
  expect([engine.asked, count()]).toEqual([[], before]);
  expect(readRun()).toMatchObject({ status: 'COMPLETED' });
});

test('cancels a left run, also without its agent, or keeps what it has found', async () => {
  const { crash, control, readRun, selection, endSessions } = await setUp();
  const { engine, run } = await crash(middleOfAction);
  const { agents } = control.records;
  const keep = { idempotencyKey: randomUUID(), preserveResults: true };
  await expect(engine.controller.cancel(run, keep)).rejects.toMatchObject({ code: 'ACTION_UNKNOWN' });
  await engine.controller.resumeAssets({ ...run, selectedModel, probeId: await engine.probe() });
  expect(await engine.finish()).toMatchObject({ outcome: 'PARTIAL', cleanupConfirmed: true });

  // No left run is given, so this crash leaves a second, fresh run.
  const { engine: next, run: nextRun } = await crash(middleOfAction);
  const agent = agents.find(selection.agentId);
  if (agent) agents.change(agent, { revoked: true });
  await next.resume(nextRun);
  expect(await next.finish()).toMatchObject(stillLeft);
  await endSessions();
  expect(await next.controller.cancel(nextRun, discard())).toMatchObject(isGone);
  expect(readRun()).toMatchObject({ status: 'CANCELLED', isSettled: true });
  // One consent covers both the failed resume and the cancellation.
  expect(next.asked).toEqual(['discovery-recovery']);
});

test('cancels a run of which nobody knows whether its session has begun', async () => {
  const { phone, exploreElsewhere, comeBack } = await setUp();
  phone.behave({ createSession: { hangs: true } });
  const { kill } = exploreElsewhere();
  // Waits until the phone has received the command, so the kill falls between the request for a
  // session and its answer.
  await vi.waitFor(() => expect(phone.commands).toContainEqual({ name: 'createSession' }));
  await kill();
  // The phone answers normally again, so what remains unknown comes from the crash alone.
  phone.behave({});
  const { engine, run } = comeBack();
  await engine.resume(run);
  expect(await engine.finish()).toMatchObject(stillLeft);
  expect(await engine.controller.cancel(run, discard())).toMatchObject(isGone);
});

test('finds a run whose reservation was never answered, and one that has ended by itself', async () => {
  const { crash } = await setUp();
  const { engine, run } = await crash({ at: reservation, isDone: true });
  const { controller } = engine;
  // The application never got the answer with the run's id, so its state has null there until
  // reconcileRecovery finds the run.
  expect(controller.getState()).toMatchObject({ ...stillLeft, runId: null });
  expect(await controller.reconcileRecovery()).toMatchObject({ ...stillLeft, ...run });
  expect(await controller.cancel(run, discard())).toMatchObject(isGone);
  expect(engine.asked).toEqual([]);

  const { engine: next } = await crash({ at: `${agentPath}/asset-plan/finalize`, isDone: true });
  expect(await next.controller.reconcileRecovery()).toMatchObject({
    phase: 'FINISHED',
    outcome: 'COMPLETED',
  });
});
