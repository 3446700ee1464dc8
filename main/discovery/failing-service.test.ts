import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';
import type { DiscoveryErrorCode } from '../../shared/contracts/discovery/discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../../shared/contracts/discovery/discovery-limits.ts';
import { hearServiceTime } from '../../shared/contracts/service-time.ts';
import { systemClock } from './run/clock.ts';

const site = openExplorationSite();
beforeEach(() => {
  Object.assign(site.control.explorer, { questionAt: null, screenLimit: 3, isWriting: false });
});

afterEach(() => void vi.restoreAllMocks());

const agentPath = 'POST /api/mobile-automation/agents/discovery-runs/:runId';
const runPath = 'POST /api/projects/:projectId/app-discovery/runs/:runId';
const answering = `${runPath}/interactions/:interactionRef/answer`;

/** A run that has just begun to explore. */
async function explore() {
  const computer = await site.openComputer();
  const account = computer.restart();
  const engine = computer.openEngine(account);
  const { projectId, runId } = await engine.start();
  await vi.waitFor(() => expect(computer.phone.taps.length).toBeGreaterThan(0));
  return { ...computer, ...account, ...engine, run: { projectId: projectId ?? '', runId: runId ?? '' } };
}
type Exploration = Awaited<ReturnType<typeof explore>>;

test('an answer that gets lost on its way costs no run, whatever it was about', async () => {
  site.control.explorer.questionAt = 4;
  const { finish, phone } = await explore();
  const steps = ['lease', 'images/upload-url', 'images/complete', 'observations', 'decisions', 'actions'];
  const later = ['interactions', 'checkpoint', 'runtime', 'settle', 'asset-plan', 'asset-batches'];
  const routes = [...steps, ...later].map((step) => `${agentPath}/${step}`);
  for (const route of [...routes, answering]) {
    onTestFinished(site.control.loseReply(route, { times: 1 }));
  }
  expect(await finish()).toMatchObject({ phase: 'FINISHED', outcome: 'COMPLETED', errorCode: null });
  expect(new Set(phone.taps).size).toBe(phone.taps.length);
});

test('an exploration starts again after a moment in which the disk was full', async () => {
  const { folder, openEngine } = await site.openComputer();
  const { controller, start, finish } = openEngine();
  vi.spyOn(folder.cipher, 'encrypt').mockImplementationOnce(() => {
    throw new Error('ENOSPC');
  });
  await expect(start()).rejects.toMatchObject({ code: 'STORAGE_FAILED' });
  expect(controller.getState()).toMatchObject({ errorCode: 'STORAGE_FAILED' });
  await start();
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED' });
});

const resultSteps = ['asset-plan', 'asset-plan/progress', 'asset-batches', 'asset-plan/finalize'];
const chunkSteps = ['asset-batches/:batchRef/apply', 'asset-plan/chunks/:batchRef/settle'];

const exploringSteps = ['images/upload-url', 'images/complete', 'observations', 'decisions', 'actions'];
const segmentSteps = ['checkpoint', 'runtime', 'interactions'];

test('a service that fails once at every step costs nothing', async () => {
  site.control.explorer.questionAt = 4;
  const { finish, phone } = await explore();
  const reading = runPath.replace('POST', 'GET');
  const steps = [...exploringSteps, ...segmentSteps, 'settle', 'cleanup', ...resultSteps, ...chunkSteps];
  for (const route of [...steps.map((step) => `${agentPath}/${step}`), 'POST /objects/:fileId'])
    onTestFinished(site.control.refuseExploration(route, 'INTERNAL_ERROR', { times: 1 }));
  for (const route of [reading, answering])
    onTestFinished(site.control.answer(route, 'Internal Server Error', { status: 500, times: 1 }));
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
  expect(new Set(phone.taps).size).toBe(phone.taps.length);
});

test('a model may write for longer than a request lasts', async () => {
  const { control } = site;
  const route = `${agentPath}/asset-batches`;
  const before = control.requests(route).length;
  const hasAsked = (times: number) =>
    vi.waitFor(() => expect(control.requests(route).length).toBeGreaterThanOrEqual(before + times));
  const firstAnswer = Promise.withResolvers<void>();
  onTestFinished(control.holdReply(route, firstAnswer.promise, { times: 1 }));
  control.explorer.isWriting = true;
  const { finish } = await explore();
  await hasAsked(1);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 80_000);
  firstAnswer.resolve();
  await hasAsked(2);
  control.explorer.isWriting = false;
  expect(await finish()).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
});

test.each(['AI_UNAVAILABLE', 'MODEL_UNAVAILABLE'] as const)(
  'a model that stays away (%s) writes no test cases, but the designs are made',
  async (code) => {
    const { finish, run } = await explore();
    onTestFinished(site.control.refuseExploration(`${agentPath}/asset-batches`, code));
    expect(await finish()).toMatchObject({ outcome: 'PARTIAL', errorCode: code });
    const { completionReason } = site.control.records.discoveryRuns.find(run.runId) ?? {};
    expect(completionReason).toBe('SCREENS_ONLY');
  },
);

const refuse = (step: string, code: DiscoveryErrorCode, times?: number) => () =>
  site.control.refuseExploration(`${agentPath}/${step}`, code, times ? { times } : {});

const cancelElsewhere = async ({ run }: Exploration) => {
  const { version } = site.control.records.discoveryRuns.find(run.runId) ?? {};
  const request = { expectedRunVersion: version, idempotencyKey: randomUUID(), preserveResults: false };
  const path = `/api/projects/${run.projectId}/app-discovery/runs/${run.runId}/cancel`;
  expect((await site.control.as('seoyeon', 'POST', path, request)).status).toBe(202);
};

const useUpTime = ({ run }: Exploration) => site.useUpTime(run.runId);

/** Nobody can ask afterwards what became of the write. */
const signOutDuringWrite = async ({ auth }: Exploration) => {
  const route = `${agentPath}/observations`;
  onTestFinished(site.control.holdReply(route, 60_000));
  const before = site.control.requests(route).length;
  await vi.waitFor(() => expect(site.control.requests(route).at(before)?.status).toBe(200));
  await auth.logout();
};

const signOut = async ({ phone, auth }: Exploration) => {
  phone.behave({ getPageSource: { lastsMs: 1000 } });
  const countLooks = () => phone.commands.filter(({ name }) => name === 'getPageSource').length;
  const before = countLooks();
  await vi.waitFor(() => expect(countLooks()).toBeGreaterThan(before));
  await auth.logout();
};

/** The stand-in always decides at once. */
const answerUndecided =
  (status: 'PROCESSING' | 'FAILED', safeErrorCode: string | null, times: number) => () => {
    const ask = globalThis.fetch;
    let answered = 0;
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
      const response = await ask(...request);
      if (!String(request[0]).endsWith('/decisions') || answered === times) return response;
      answered += 1;
      const { data } = (await response.json()) as { data: object };
      const undecided = { status, safeErrorCode, acceptedRunVersion: null, decision: null, actionKey: null };
      const code = status === 'PROCESSING' ? 202 : 200;
      return Response.json({ code, data: { ...data, ...undecided } }, { status: code });
    });
  };

/** The model has to prove itself again, as the last proof is nearly over. */
const refuseProof = async (times: number, code: DiscoveryErrorCode = 'AI_UNAVAILABLE') => {
  const route = 'POST /api/projects/:projectId/app-discovery/model-probes';
  const stop = site.control.refuseExploration(route, code, { times });
  site.control.advance(570_000);
  const { headers } = await fetch(site.user.serverUrl);
  hearServiceTime(headers.get('date'));
  return stop;
};

/** Hands over what is to happen after a time in this range, and lets it happen then all the same. */
function watchTimer(leastMs: number, mostMs: number, take: (work: () => void) => void): void {
  const { after } = systemClock;
  vi.spyOn(systemClock, 'after').mockImplementation((ms, work) => {
    if (ms >= leastMs && ms <= mostMs) take(work);
    return after(ms, work);
  });
}

/** The minute for which a limited model has to be left alone passes at once. */
const limitModel = (step: string) => () => {
  const stop = refuse(step, 'AI_RATE_LIMITED')();
  watchTimer(60_001, 90_000, (goOn) => {
    stop();
    goOn();
  });
  return stop;
};

/** The clock has gone on, and the lease has run out, when the computer wakes up. */
const sleep = () => {
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 120_000);
};

type Case = [
  name: string,
  (exploration: Exploration) => unknown,
  outcome: string | null,
  code: string | null,
];
test.each<Case>([
  ['the AI is busy twice', refuse('decisions', 'AI_RATE_LIMITED', 2), 'COMPLETED', null],
  ['the AI is limited for a minute', limitModel('decisions'), 'COMPLETED', null],
  ['the AI is limited while it writes', limitModel('asset-batches'), 'COMPLETED', null],
  ['the AI is away three times', refuse('decisions', 'AI_UNAVAILABLE', 3), 'PARTIAL', null],
  ['the service stores no more pictures', refuse('images/complete', 'INTERNAL_ERROR'), 'PARTIAL', null],
  ['the service allows no more actions', refuse('actions', 'INTERNAL_ERROR'), 'PARTIAL', null],
  ['the service can not end the exploring', refuse('checkpoint', 'INTERNAL_ERROR'), 'PARTIAL', null],
  [
    'the service neither takes screens nor a stop',
    () => {
      const takeScreens = refuse('observations', 'INTERNAL_ERROR')();
      const takeStops = site.control.refuseExploration(`${runPath}/cancel`, 'INTERNAL_ERROR');
      return () => {
        takeScreens();
        takeStops();
      };
    },
    null,
    'INTERNAL_ERROR',
  ],
  [
    'the proof of the model has run out on the way',
    refuse('decisions', 'MODEL_UNAVAILABLE', 1),
    'COMPLETED',
    null,
  ],
  ['the AI wants none of it', refuse('decisions', 'AI_REFUSED'), 'FAILED', 'AI_REFUSED'],
  [
    'one answer of the AI is no decision',
    answerUndecided('FAILED', 'AI_SCHEMA_INVALID', 1),
    'COMPLETED',
    null,
  ],
  ['the model proves itself at the third try', () => refuseProof(2), 'COMPLETED', null],
  ['the model does not prove itself any more', () => refuseProof(3), 'PARTIAL', null],
  [
    'the model is limited when it has to prove itself',
    () => {
      watchTimer(60_001, 90_000, (goOn) => goOn());
      return refuseProof(3, 'AI_RATE_LIMITED');
    },
    'COMPLETED',
    null,
  ],
  [
    'the AI talks nonsense',
    () => site.control.answer(`${agentPath}/decisions`, 'Tap it!'),
    'FAILED',
    'PROTOCOL_UNSUPPORTED',
  ],
  [
    'a gateway finds no service for a moment',
    () => site.control.answer(`${agentPath}/observations`, 'Bad gateway', { status: 502, times: 2 }),
    'COMPLETED',
    null,
  ],
  [
    'a gateway answers in place of the service for a moment',
    () => site.control.answer(`${agentPath}/observations`, '403 Forbidden', { status: 403, times: 2 }),
    'COMPLETED',
    null,
  ],
  ['the AI has not decided yet', answerUndecided('PROCESSING', null, 1), 'FAILED', 'ACTION_UNKNOWN'],
  ['the time for exploring is over', useUpTime, 'PARTIAL', null],
  ['no more pictures are taken', refuse('images/upload-url', 'AI_RATE_LIMITED'), 'PARTIAL', null],
  ['the service takes the lease for over', refuse('lease', 'LEASE_LOST'), 'PARTIAL', null],
  ['the computer has slept', sleep, 'PARTIAL', null],
  ['the run is cancelled elsewhere', cancelElsewhere, 'CANCELLED', null],
  ['the application quits', ({ controller }) => controller.invalidate(), 'CANCELLED', null],
  ['the user signs out', signOut, 'CANCELLED', null],
  ['the user signs out during a write', signOutDuringWrite, 'CANCELLED', null],
  ['the computer is no agent any more', ({ registry }) => registry.disconnect(), 'CANCELLED', null],
  ['the end is refused', refuse('settle', 'FORBIDDEN'), null, 'FORBIDDEN'],
])('when %s, run and phone end as they should', async (_, befall, outcome, errorCode) => {
  const exploration = await explore();
  const { serial, controller, run } = exploration;
  const end = await befall(exploration);
  if (typeof end === 'function') onTestFinished(() => end());
  await vi.waitFor(() => expect(controller.isBusy()).toBe(false));
  const phase = outcome ? 'FINISHED' : 'RECOVERY_REQUIRED';
  expect(controller.getState()).toMatchObject({ phase, outcome, errorCode });
  const { discoveryRuns, explorationChunks } = site.control.records;
  if (outcome) expect(discoveryRuns.find(run.runId)?.status).toBe(outcome);
  const chunks = explorationChunks.where({ runId: run.runId }).all();
  const hasDesigns = chunks.some(({ mapping }) => Object.keys(mapping?.designs ?? {}).length > 0);
  expect(hasDesigns).toBe(outcome === 'COMPLETED' || outcome === 'PARTIAL');
  expect(await site.phonesInUse()).not.toContain(serial);
});

test('a run that somebody else has taken up is left to him', async () => {
  const { controller, run } = await explore();
  const { discoveryRuns } = site.control.records;
  const left = discoveryRuns.find(run.runId);
  if (!left) throw new Error('No run');
  const taken = { version: left.version + 2, executionEpoch: left.executionEpoch + 1 };
  discoveryRuns.change(left, taken);
  onTestFinished(refuse('lease', 'LEASE_LOST')());
  await vi.waitFor(() => expect(controller.isBusy()).toBe(false));
  expect(controller.getState().phase).toBe('RECOVERY_REQUIRED');
  expect(discoveryRuns.find(run.runId)).toMatchObject({ ...taken, status: 'EXPLORING' });
});

test('a service that takes no screen at all has failed, as there is nothing to keep', async () => {
  onTestFinished(refuse('observations', 'INTERNAL_ERROR')());
  const { start, finish } = (await site.openComputer()).openEngine();
  await start();
  expect(await finish()).toMatchObject({ outcome: 'FAILED', errorCode: 'INTERNAL_ERROR' });
});

test('a run whose time is over while the AI thinks keeps what it has seen', async () => {
  const timer: { end?: () => void } = {};
  watchTimer(DISCOVERY_LIMITS.activeMs / 2, DISCOVERY_LIMITS.activeMs, (end) => {
    timer.end = end;
  });
  const { finish } = await explore();
  const route = `${agentPath}/decisions`;
  onTestFinished(site.control.holdReply(route, 60_000, { times: 1 }));
  const before = site.control.requests(route).length;
  await vi.waitFor(() => expect(site.control.requests(route).length).toBeGreaterThan(before));
  timer.end?.();
  expect(await finish()).toMatchObject({ outcome: 'PARTIAL', errorCode: null });
});

test('nobody who stops a run has to wait for a limited AI', async () => {
  const pause = Promise.withResolvers<void>();
  const { controller, run } = await explore();
  onTestFinished(refuse('decisions', 'AI_RATE_LIMITED')());
  watchTimer(60_001, 90_000, () => pause.resolve());
  await pause.promise;
  await controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults: true });
  expect(controller.getState()).toMatchObject({ phase: 'FINISHED', outcome: 'PARTIAL' });
});
