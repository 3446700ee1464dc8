import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';

const site = openExplorationSite();
type Computer = Awaited<ReturnType<typeof site.openComputer>>;

/** Completes once the run has sent a step that the service answers late. */
async function hold(route: string, ms = 60_000): Promise<void> {
  onTestFinished(site.control.holdReply(route, ms));
  const before = site.control.requests(route).length;
  await vi.waitFor(() => expect(site.control.requests(route).length).toBeGreaterThan(before));
}

const agentPath = 'POST /api/mobile-automation/agents/discovery-runs/:runId';
const holdStep = (step: string, ms?: number) => hold(`${agentPath}/${step}`, ms);

const whenDone = (phone: Computer['phone'], command: string, times = 1) =>
  vi.waitFor(() => {
    expect(phone.commands.filter(({ name }) => name === command).length).toBeGreaterThanOrEqual(times);
  });

type Engine = ReturnType<Computer['openEngine']>;
type Moment = [name: string, reach: (computer: Computer, engine: Engine) => unknown, kept?: string];
const moments: Moment[] = [
  ['has only just been reserved', () => {}, 'CANCELLED'],
  ['is not yet lent to this computer', () => holdStep('lease')],
  ['starts its session on the phone', ({ phone }) => whenDone(phone, 'createSession')],
  ['explores', ({ phone }) => whenDone(phone, 'click', 2)],
  [
    'has a bad connection',
    () => {
      const cancel = 'POST /api/projects/:projectId/app-discovery/runs/:runId/cancel';
      onTestFinished(site.control.loseReply(cancel, { times: 1 }));
      return holdStep('observations');
    },
  ],
  ['waits for the AI', () => holdStep('decisions')],
  ['is about to ask something', ({ phone }) => whenDone(phone, 'deleteSession')],
  ['waits for an answer', (_, { reach }) => reach('WAITING_USER')],
  [
    'has its answer',
    async (_, { reach, answer }) => {
      const { projectId, runId, question } = await reach('WAITING_USER');
      const probing = hold('POST /api/projects/:projectId/app-discovery/model-probes');
      const run = { projectId: projectId ?? '', runId: runId ?? '' };
      await answer(run, question?.interactionRef ?? '', 'CONTINUE');
      await probing;
    },
  ],
  ['has explored everything', () => holdStep('settle', 1000), 'COMPLETED'],
  ['has its results made', () => holdStep('asset-batches', 1000), 'COMPLETED'],
];
const cases = moments.flatMap(([name, reach, kept = 'PARTIAL']) => [
  { name, reach, preserveResults: true, outcome: kept },
  { name, reach, preserveResults: false, outcome: 'CANCELLED' },
]);

test.for(cases)(
  'a run that $name can be stopped; its results are kept: $preserveResults',
  async ({ name, reach, preserveResults, outcome }) => {
    const { explorer, records } = site.control;
    explorer.questionAt = /ask|answer/.test(name) ? 2 : null;
    explorer.screenLimit = 3;
    const computer = await site.openComputer();
    if (name.startsWith('starts')) computer.phone.behave({ createSession: { lastsMs: 1500 } });
    const engine = computer.openEngine();
    const { projectId, runId } = await engine.start();
    await reach(computer, engine);

    const run = { projectId: projectId ?? '', runId: runId ?? '' };
    await engine.controller.cancel(run, { idempotencyKey: randomUUID(), preserveResults });
    expect(await engine.reach('FINISHED', 'RECOVERY_REQUIRED')).toMatchObject({
      outcome,
      cleanupConfirmed: true,
    });
    expect(records.discoveryRuns.find(run.runId)?.status).toBe(outcome);
    expect(await site.phonesInUse()).not.toContain(computer.serial);
  },
);
