/*
 * Runs the whole path of a web run, with a real browser, a local site and a development service
 * whose calls can be made to fail. Most tests set everything up, read a start request for a page,
 * start the run and then compare three places: the service's records, the state that the pages see
 * and the files on the computer. The start returns while the run is still going, so tests wait for
 * its end or stop it before they look at the result. The later tests leave work behind on purpose
 * and let recovery finish it.
 */
import { globSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { projectId } from '../../../dev/service/mobile-agent.fixture.ts';
import { startService } from '../../../dev/service/service.ts';
import { trustCertificate } from '../../../dev/service/trust.ts';
import { readStart, watchRuns } from '../../../dev/service/web-run-start.fixture.ts';
import { findWebRunBrowser } from '../../../dev/shell/chromium/find-web-run-browser.ts';
import { type Answer, startSite } from '../execution/script-run.fixture.ts';
import type { WebRunService } from '../web-run-engine.ts';
import { describeState } from './describe-state.ts';
import { setUpWebRunComputer } from './web-run-computer.fixture.ts';

/**
 * The second heading shows only after the click. Tests that need a run to stay open serve the page
 * without that heading.
 */
const pier = `<h1>Where to find us</h1><h2 hidden>Pier 3</h2>
  <button onclick="document.querySelector('h2').hidden = false">Show the plan</button>`;
/**
 * The field names decide the body that the site receives, which the login test compares word for
 * word.
 */
const desk = `<h1>Sign in</h1><form action="/in" method="post"><label>Name <input name="name"></label>
  <label>Password <input name="password" type="password"></label><button>Sign in</button></form>`;

async function setUp(pages: Record<string, Answer> = { '/pier': pier }) {
  const site = await startSite(pages);
  const service = await startService({ testedSite: site.origin });
  onTestFinished(() => service.stop());
  trustCertificate(service.certificate.cert);
  const computer = setUpWebRunComputer(service, projectId, findWebRunBrowser());
  const runs = watchRuns(service);
  // Undefined until the service has created a run, hence the optional access in the tests.
  const run = () => runs()[0];
  const workers = join(computer.folder.path, 'web-run-workers');
  const plans = () => globSync('*', { cwd: workers });
  const events = () => {
    const stored = service.control.records.webEvents.where({ runId: run()?.id ?? '' }).all();
    // Sorted as numbers; the default order compares text and would put 10 before 2.
    return stored.map(({ sequence }) => sequence).sort((one, other) => one - other);
  };
  return { site, service, ...computer, run, workers, plans, events };
}

/** A run and its cleaning up take as long as a busy machine needs for a browser. */
const ended = (webRunService: WebRunService) =>
  vi.waitFor(() => expect(webRunService.hasPending()).toBe(false));

test('a run goes from the page that starts it to its result, and leaves nothing', async () => {
  const { service, webRunService, run, events, plans, journal } = await setUp();
  const { request } = await readStart(service, '/pier');
  const started = await webRunService.start({ ...request, captureEvidence: true });
  // The start resolves once the browser is running and not when the run is over, so the clean-up
  // is still open here.
  expect(started).toMatchObject({ status: 'RUNNING', runId: run()?.id, cleanupConfirmed: false });
  // A second start during a run rejects, unlike a run that fails on its way, whose code is in the
  // state that start returns.
  await expect(webRunService.start(request)).rejects.toThrow('LOCAL_TARGET_BUSY');
  await ended(webRunService);
  expect(run()).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED', cleanupConfirmed: true });
  expect(await webRunService.state()).toMatchObject({ status: 'IDLE', runId: run()?.id, errorCode: null });
  const { webPictures, webSteps } = service.control.records;
  const { id: runId = '' } = run() ?? {};
  // Every step has its picture, and none of them failed.
  expect(webPictures.where({ runId, hasFailed: false }).count()).toBe(webSteps.where({ runId }).count());
  const all = events();
  // The sequences must be 1, 2, 3 and so on: a lost event would leave a gap, a repeated one a
  // double.
  expect(all).toEqual(all.map((_, index) => index + 1));
  // No worker folder, no open journal entry and no events that still wait.
  expect([plans(), journal.current(), journal.outboxes()]).toEqual([[], null, []]);
});

test('a run signs in with the login of its environment, and does not begin without one', async () => {
  const asked: string[] = [];
  const { service, webRunService, webCredentialService, run } = await setUp({
    '/desk': desk,
    '/in': (request, reply) => {
      // Keeps what the browser really posts, so that the test sees the login arrive at the site
      // and not just leave the vault.
      request.on('data', (chunk) => asked.push(String(chunk)));
      request.on('end', () => reply.writeHead(200, { 'content-type': 'text/html' }).end('<h1>Desk</h1>'));
    },
  });
  const { request, scope } = await readStart(service, '/desk');
  expect(await webRunService.start(request)).toMatchObject({
    status: 'IDLE',
    errorCode: 'CREDENTIAL_NOT_FOUND',
  });
  const values = { username: 'mina', password: 'secret-word' };
  expect(await webCredentialService.register({ scope, values })).toMatchObject({ ok: true });
  expect(await webRunService.start(request)).toMatchObject({ errorCode: null });
  // While the run may use the login, the credential service answers that it is busy.
  expect(await webCredentialService.list(scope)).toMatchObject({ messageKey: 'webCredentials.busy' });
  await ended(webRunService);
  expect(asked).toEqual(['name=mina&password=secret-word']);
  expect(run()).toMatchObject({ cleanupConfirmed: true });
});

test('a run that is stopped reports its end and leaves nothing', async () => {
  const { service, webRunService, run, events, workers, plans, journal } = await setUp({
    '/pier': '<h1>Where to find us</h1><button>Show the plan</button>',
  });
  const { request } = await readStart(service, '/pier');
  await webRunService.start(request);
  // More than four events show that the browser is well into the script, so the stop meets a run
  // at work and not one in preparation.
  await vi.waitFor(() => expect(events().length).toBeGreaterThan(4));
  // As a gate leaves it that is killed while it writes.
  writeFileSync(join(workers, plans()[0] ?? '', '.write-1'), '');
  expect(await webRunService.stop()).toMatchObject({
    status: 'IDLE',
    cleanupConfirmed: true,
    errorCode: null,
  });
  expect(run()).toMatchObject({ status: 'CANCELLED', cleanupConfirmed: true, endWasTold: true });
  expect([plans(), journal.current(), journal.outboxes()]).toEqual([[], null, []]);
});

test.each([
  ['a stop', (service: WebRunService) => service.stop(), 'CANCELLED'],
  ['the end of the application', (service: WebRunService) => service.stop({ shutdown: true }), 'CANCELLED'],
  ['another project', (service: WebRunService) => service.selectProject('prj_other'), 'ACCESS_REVOKED'],
])(
  '%s during the question about local addresses ends the run, and no login is lost',
  async (_way, end, errorCode) => {
    const { service, webRunService, webCredentialService, confirm, run, journal, vault } = await setUp();
    const { request, scope } = await readStart(service, '/pier');
    await webCredentialService.register({ scope, values: { username: 'mina', password: 'x' } });
    let question: AbortSignal | undefined;
    // The answer never comes, so nothing but the signal can end the question.
    confirm.mockImplementation((_requests, signal) => {
      question = signal;
      return new Promise(() => {});
    });
    const started = webRunService.start(request);
    // The end must come while the question is open; before that it would test another stage.
    await vi.waitFor(() => expect(question).toBeDefined());
    await end(webRunService);
    expect(await started).toMatchObject({ errorCode, cleanupConfirmed: true });
    expect(question?.aborted).toBe(true);
    // The change of project also reads as ACCESS_REVOKED, yet the service refused nothing, so the
    // stored login stays.
    expect(vault.read().entries).toHaveLength(1);
    expect(journal.current()).toBeNull();
    expect(run()).toMatchObject({ cleanupConfirmed: true });
  },
);

/**
 * The patterns name the service's routes, so that a fault can be placed on one call while the
 * others work.
 */
const runs = `POST /api/projects/${projectId}/automation-runs`;
const calls = {
  agent: 'GET /api/mobile-automation/auth/agent-session',
  target: `POST /api/projects/${projectId}/web-local-targets`,
  creation: runs,
  claim: `${runs}/:runId/claim`,
  heartbeat: `${runs}/:runId/heartbeat`,
  events: `${runs}/:runId/events`,
};

// Each row gives the call, its fault, the code that the user reads and how many logins and
// approvals remain. The same status can mean different things: a 404 for the target costs what is
// stored, a 404 for the creation, the claim or a heartbeat does not.
test.each([
  ['agent', 503, 'SERVICE_UNAVAILABLE', 1],
  ['target', 503, 'SERVICE_UNAVAILABLE', 1],
  ['target', 'lost', 'NETWORK_UNAVAILABLE', 1],
  ['target', 403, 'ACCESS_REVOKED', 0],
  ['target', 404, 'ACCESS_REVOKED', 0],
  ['creation', 429, 'SERVICE_UNAVAILABLE', 1],
  ['creation', 'lost', 'NETWORK_UNAVAILABLE', 1],
  ['creation', 404, 'RUN_NOT_READY', 1],
  ['creation', 409, 'RUN_NOT_READY', 1],
  ['creation', 403, 'ACCESS_REVOKED', 0],
  ['claim', 500, 'SERVICE_UNAVAILABLE', 1],
  ['claim', 'lost', 'NETWORK_UNAVAILABLE', 1],
  ['claim', 404, 'RUN_NOT_READY', 1],
  ['heartbeat', 404, 'RUN_NOT_READY', 1],
  ['heartbeat', 403, 'ACCESS_REVOKED', 0],
] as const)(
  '%s: %s is told as %s, and only a refusal costs what is stored',
  async (call, fault, errorCode, left) => {
    const { service, webRunService, webCredentialService, confirm, vault, approvals } = await setUp();
    const { request, scope } = await readStart(service, '/pier');
    await webCredentialService.register({ scope, values: { username: 'mina', password: 'x' } });
    const [login] = vault.read().entries;
    if (!login) throw new Error('The login was not stored');
    const { localTargetId: _, ...environment } = login.scope;
    // An approval for an address that the page does not use. It makes a loss visible in the
    // approval store and leaves the question about the site itself to be asked.
    const elsewhere = { origin: 'http://printer.test', addresses: ['10.0.0.1'] };
    approvals.remember(environment, [elsewhere], approvals.captureEpoch());
    // Until the question about local addresses is answered, heartbeats are all that is sent.
    confirm.mockReturnValue(new Promise(() => {}));
    if (fault === 'lost') service.control.loseReply(calls[call]);
    else service.control.fail(calls[call], fault);
    expect(await webRunService.start(request)).toMatchObject({ errorCode, status: 'IDLE' });
    // Both stores held one entry, so 1 and 1 means untouched and 0 and 0 means that both were
    // cleared.
    expect([vault.read().entries.length, approvals.read().entries.length]).toEqual([left, left]);
  },
);

test('a run waits while the phone worker asks for work, and not while a phone test runs', async () => {
  const { service, webRunService, registry, deviceUse } = await setUp();
  const { request } = await readStart(service, '/pier');
  await registry.register({ name: 'Desk', projectIds: [projectId] });
  const question = Promise.withResolvers<void>();
  // Holds the agent until the question is resolved, as a phone worker does while it asks for work.
  const asked = registry.withExecutionCredential(() => question.promise);
  const started = webRunService.start(request);
  // Waits until the start has consulted the phone's use twice, so that the agent is given back
  // during the waiting and not before it.
  await vi.waitFor(() => expect(deviceUse.isRefused).toHaveBeenCalledTimes(2));
  question.resolve();
  await asked;
  expect(await started).toMatchObject({ status: 'RUNNING' });
  await webRunService.stop();
  // Nothing holds the agent any more; the answer about the phone alone makes the start give up.
  deviceUse.isRefused.mockReturnValue(true);
  expect(await webRunService.start(request)).toMatchObject({ errorCode: 'LOCAL_TARGET_BUSY' });
});

test.each(['503', 'a lost reply'])('%s now and then changes nothing about a run', async (fault) => {
  const { service, webRunService, run, events } = await setUp();
  const { request } = await readStart(service, '/pier');
  // Twenty rounds of one fault and two calls that go through, for heartbeats and events alike, so
  // that failures keep coming but stay single.
  for (const call of [calls.heartbeat, calls.events]) {
    for (let round = 0; round < 20; round += 1) {
      if (fault === '503') service.control.fail(call, 503, undefined, { times: 1 });
      else service.control.loseReply(call, { times: 1 });
      service.control.delay(call, 0, { times: 2 });
    }
  }
  await webRunService.start(request);
  await ended(webRunService);
  expect(run()).toMatchObject({ errorCode: null, status: 'COMPLETED', verdict: 'PASSED', endWasTold: true });
  const all = events();
  // After a lost reply the service already has the events that are sent again. The unbroken row
  // shows that it kept them once.
  expect(all).toEqual(all.map((_, index) => index + 1));
});

/** A computer whose runs end while the service takes no events. */
async function setUpRefusedRuns() {
  // The site waits with its page, so that a run has events left when the service begins to fail.
  let isFailing = Promise.withResolvers<void>();
  const computer = await setUp({
    '/pier': async (_request, reply) => {
      await isFailing.promise;
      reply.writeHead(200, { 'content-type': 'text/html' }).end(pier);
    },
  });
  const { service, webRunService } = computer;
  const { webEvents } = service.control.records;
  const refuseRun = async () => {
    // A new promise for each run, as the resolved one of the run before would let the page through
    // at once.
    isFailing = Promise.withResolvers();
    const { request } = await readStart(service, '/pier');
    const { runId } = await webRunService.start(request);
    // Some events must have been taken first, so that the run is known to be going before the
    // service begins to fail.
    await vi.waitFor(() => expect(webEvents.where({ runId: runId ?? '' }).count()).toBeGreaterThan(1));
    // The fault is in place before the page is released, so the events that follow from the page
    // meet it.
    const recover = service.control.fail(calls.events, 503);
    isFailing.resolve();
    await ended(webRunService);
    // The caller decides when the service takes events again.
    return recover;
  };
  return { ...computer, refuseRun };
}

test('events that the service could not take reach it once, under the same login', async () => {
  const { webRunService, run, events, journal, refuseRun } = await setUpRefusedRuns();
  const recover = await refuseRun();
  expect(await webRunService.state()).toMatchObject({
    errorCode: 'EVENT_DELIVERY_FAILED',
    undeliveredRunCount: 1,
  });
  const [left] = journal.outboxes();
  const present = {
    isRunning: false,
    status: 'IDLE',
    errorCode: 'EVENT_DELIVERY_FAILED',
    observedRun: null,
  } as const;
  // The same outbox seen under another login: its events are not shown as pending, because that
  // login may not deliver them, and the run is listed as lost.
  expect(describeState(journal, present, left, 'another login')).toMatchObject({
    errorCode: null,
    pendingEventCount: 0,
    undeliveredRunCount: 0,
    lostRunIds: [left?.runId],
  });
  recover();
  expect(await webRunService.recover()).toMatchObject({ status: 'IDLE', errorCode: null });
  const all = events();
  // The events taken before the fault and those replayed later form one row, without gap or
  // double.
  expect(all).toEqual(all.map((_, index) => index + 1));
  expect(journal.outboxes()).toEqual([]);
  expect(run()).toMatchObject({ endWasTold: true, verdict: 'PASSED', errorCode: null });
});

test('a run that the service no longer knows keeps back no events of later ones', async () => {
  const { service, webRunService, journal, refuseRun } = await setUpRefusedRuns();
  const waiting = () => journal.outboxes().map(({ runId }) => runId);
  for (let count = 0; count < 2; count += 1) {
    const recover = await refuseRun();
    recover();
  }
  const [deleted = '', ...later] = waiting();
  // Both runs still wait, although the service takes events again.
  expect(later).toHaveLength(1);
  const { webRuns } = service.control.records;
  // The older run is removed, so the replay meets its refusal first and has to go on past it.
  webRuns.remove(webRuns.get(deleted, { id: projectId }));
  expect(await webRunService.recover()).toMatchObject({ errorCode: 'EVENT_DELIVERY_FAILED' });
  expect(waiting()).toEqual([deleted]);
});

test.each(['CLAIM_INTENT', 'RESOURCES_POSSIBLE'])(
  'a run that an earlier process left in %s is closed, although no record tells of its browser',
  async (phase) => {
    const { service, webRunService, confirm, run, journal, workers, plans, reopen } = await setUp();
    const { request } = await readStart(service, '/pier');
    // The unanswered question holds the run after its claim and before any browser. The second
    // case moves the journal on by hand, as if the process had ended just before the start.
    confirm.mockReturnValue(new Promise(() => {}));
    void webRunService.start(request);
    await vi.waitFor(() => expect(confirm).toHaveBeenCalled());
    if (phase === 'RESOURCES_POSSIBLE')
      journal.resourcesPossible(journal.current()?.request.idempotencyKey ?? '');
    // A worker folder that the journal knows nothing of; recovery has to remove it as well.
    mkdirSync(join(workers, 'vostrel-web-browser-x'), { recursive: true });
    expect(await reopen().webRunService.recover()).toMatchObject({ status: 'IDLE', cleanupConfirmed: true });
    expect([journal.current(), plans(), run()?.cleanupConfirmed]).toEqual([null, [], true]);
    // The first engine still waits for its answer, so its run is ended here.
    await webRunService.stop();
  },
);

test('a clean-up that the service could not hear of is told again by itself', async () => {
  const { service, webRunService, plans } = await setUp();
  const { request } = await readStart(service, '/pier');
  const recover = service.control.fail('POST /api/web-automation/local-targets/:localTargetId/cleanup', 503);
  await webRunService.start(request);
  const stopped = { status: 'RECOVERY_REQUIRED', errorCode: 'CLEANUP_UNCONFIRMED' };
  await vi.waitFor(async () => expect(await webRunService.state()).toMatchObject(stopped));
  // The plan is kept as long as the service has not heard of the clean-up.
  expect(plans()).toHaveLength(1);

  // Only the two timer functions are faked; the rest of the clock goes on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // A stop begins the pauses anew.
  expect(await webRunService.stop()).toMatchObject(stopped);
  expect(await webRunService.recover()).toMatchObject(stopped);
  recover();
  // To the next attempt and no further, which would end the requests that it sends.
  await vi.advanceTimersByTimeAsync(5000);
  // vi.waitFor moves a faked clock on at each check, so the real timers must be back before the
  // wait.
  vi.useRealTimers();
  await ended(webRunService);
  expect(plans()).toEqual([]);
});

test('an address that a site is refused is told to the user of this computer alone', async () => {
  // The page asks for a path with a key, but the user is told the origin alone.
  const font = 'http://fonts.test:8080';
  const { service, webRunService, run } = await setUp({ '/pier': `<img src="${font}/a?key=1">` });
  const { request } = await readStart(service, '/pier');
  await webRunService.start(request);
  await ended(webRunService);
  expect(run()).toMatchObject({ verdict: 'BLOCKED', errorCode: 'DESTINATION_FORBIDDEN' });
  expect(await webRunService.state()).toMatchObject({ runId: run()?.id, refusedOrigin: font });
  // Searches all that the service was sent, so the host must not turn up in any event or report.
  expect(JSON.stringify(service.control.requests())).not.toContain('fonts.test');
});

test('nothing is forgotten of a run whose browser still lives', async () => {
  const { service, webRunService, journal, plans, reopen, events } = await setUp({
    '/pier': '<h1>Where to find us</h1><button>Show the plan</button>',
  });
  const { request } = await readStart(service, '/pier');
  await webRunService.start(request);
  await vi.waitFor(() => expect(events().length).toBeGreaterThan(4));
  // The second engine works on the same files while the browser of the first still runs.
  // Forgetting the run would leave that browser without a record, so it is refused and the journal
  // keeps its phase.
  await expect(reopen().webRunService.forget()).rejects.toThrow('CLEANUP_UNCONFIRMED');
  expect(journal.current()?.phase).toBe('RESOURCES_POSSIBLE');
  await webRunService.stop();
  expect(plans()).toEqual([]);
});
