/*
 * Kills the application again and again in the middle of mobile runs, at random moments, and counts what the service
 * has in the end. Takes some ten seconds a kill: `npx node dev/bench/killed-runs.ts 200`.
 */
import { mkdtempSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { allowWork } from '../../e2e/devices/device-work.fixture.ts';
import { type Application, openApplication } from '../../e2e/harness/application.ts';
import { withoutScreens } from '../../e2e/harness/without-screens.ts';
import { looks, workerOf } from '../../e2e/mobile-runs/mobile-worker.fixture.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { buildIfChanged } from '../build/build-if-changed.ts';
import { pixel } from '../devices/sample-phones.ts';
import { startService } from '../service/service.ts';
import { profileLayout } from '../shell/profile-layout.ts';
import { removeFolder } from '../test/remove-folder.ts';

/**
 * Exists only in the page, so it may be used only within functions that `page.evaluate` or
 * `page.waitForFunction` run there.
 */
declare const desktopBridge: DesktopBridge;

const kills = Number(process.argv[2] ?? 200);
/**
 * The limit for one call of `waitForVerdicts`, however many runs it waits for.
 */
const patienceMs = 120_000;

await buildIfChanged();
const service = await startService();
const { records } = service.control;
/**
 * One profile lasts through all kills, as each start has to go on from what the last kill left on
 * the disk.
 */
const profile = mkdtempSync(join(tmpdir(), 'vostrel-kills-'));
const outboxFolder = join(profileLayout(profile).userData, 'mobile-outbox');

/** Events that were on the disk after a kill, by their ids. */
const kept = new Map<string, { attemptId: string; sequence: number }>();
/**
 * In the order of queueing; the last one decides at the end whether the phone still works.
 */
const runs: string[] = [];

/**
 * Only the first start signs in; the later ones find the session in the profile.
 */
const open = (isFirst = false) =>
  openApplication({
    service,
    profile,
    devices: [pixel],
    automationEngine: true,
    pageScript: withoutScreens,
    ...(isFirst && { signedIn: 'seoyeon' }),
  });

/** Starts the worker without the way through the settings. */
async function startWorker({ page }: Application): Promise<void> {
  // The bridge may not be there yet right after the start, and the calls below would then fail.
  await page.waitForFunction(() => 'desktopBridge' in globalThis);
  await page.evaluate(async () => {
    await desktopBridge.ensureProjectAgent('prj_dalmuri');
    await desktopBridge.prepareAppium({ platform: 'android', allowInstall: false });
  });
  // The serial is handed over as an argument, since a function that runs in the page cannot see
  // this process's variables.
  await allowWork(page, () =>
    page.evaluate((deviceId) => {
      const device = { deviceId, platform: 'android' } as const;
      // Nobody waits for the answer, as that only comes with the user's.
      void desktopBridge
        .requestAutomationConsent({ ...device, purpose: 'worker', language: 'en' })
        .then((consentTicket) => desktopBridge.startWorker({ ...device, consentTicket }));
    }, pixel.serial),
  );
}

/**
 * An attempt without a verdict adds nothing, so an empty list means that the run is not over.
 */
const verdictsOf = (runId: string) =>
  records.runAttempts
    .where({ runId })
    .all()
    .flatMap(({ verdict }) => verdict ?? []);

async function waitForVerdicts({ page }: Application): Promise<void> {
  const start = performance.now();
  // Looks at every run so far, not just the newest, so one that an earlier kill interrupted must
  // get its verdict too.
  while (!runs.every((runId) => verdictsOf(runId).length > 0)) {
    if (performance.now() - start > patienceMs) {
      const state = await page.evaluate(() => desktopBridge.getWorkerState());
      throw new Error(`The worker did not come to the end of its runs: ${JSON.stringify(state)}`);
    }
    await wait(100);
  }
}

/**
 * Must run between a kill and the next start, which may send the events and remove them from the
 * outbox. An event that is still there after the next kill has the same id and is noted once.
 */
function noteKeptEvents(): void {
  // Leaves out the files that SQLite puts beside a database, whose names end in `-wal` and `-shm`.
  for (const name of readdirSync(outboxFolder).filter((file) => file.endsWith('.sqlite'))) {
    const file = new DatabaseSync(join(outboxFolder, name), { readOnly: true });
    const events = file.prepare('SELECT id, attempt_id, sequence FROM outbox_events').all();
    for (const { id, attempt_id, sequence } of events) {
      kept.set(String(id), { attemptId: String(attempt_id), sequence: Number(sequence) });
    }
    file.close();
  }
}

/** Everything that is not as it should be at the service. */
function findFaults(): string[] {
  const faults: string[] = [];
  for (const [id, { attemptId, sequence }] of kept) {
    // An event that the service does not have gives `undefined` here, which differs from every
    // noted attempt and so counts as lost.
    const event = records.stepEvents.find(id);
    if (event?.attemptId !== attemptId || event.sequence !== sequence) faults.push(`${id} is lost`);
  }
  for (const runId of runs) {
    // A run may have one attempt only; each further one is a fault, even if it has a verdict.
    const [attempt, ...others] = records.runAttempts.where({ runId }).all();
    const events = records.stepEvents.where({ attemptId: attempt?.id ?? '' }).all();
    const ends = events.filter(({ action }) => action === 'completeExecution');
    // Sequences count from 0 without a gap or a repeat: 0, 1, 3 fails at index 2, and so does 0,
    // 1, 1.
    const isWhole = events.every(({ sequence }, index) => sequence === index);
    if (!attempt?.verdict || !attempt.sessionCleanupConfirmedAt) faults.push(`${runId} has no end`);
    if (others.length > 0 || ends.length !== 1) faults.push(`${runId} has ${ends.length} ends`);
    // The end must also be the last event. Without any events both sides are `undefined`, but then
    // the line above has already reported 0 ends.
    if (!isWhole || events.at(-1) !== ends[0]) faults.push(`The events of ${runId} have gaps`);
  }
  return faults;
}

async function queueRun(application: Application): Promise<void> {
  runs.push(await workerOf(application).queue(looks(20)));
}

let application = await open(true);
await startWorker(application);
/**
 * The clock starts once the worker is asked to start, so `runMs` is the time of one undisturbed
 * run from queueing to verdict.
 */
const begun = performance.now();
await queueRun(application);
await waitForVerdicts(application);
const runMs = performance.now() - begun;
await application.stop('kill');

const endings: Record<string, number> = {};
/** Kills while the service knew of a run that was not over. */
let hits = 0;
for (let kill = 1; kill <= kills; kill += 1) {
  application = await open();
  // The run of the last kill only gets its verdict now, so there has to be another one to kill.
  if (!records.runAttempts.where({ status: 'QUEUED' }).first()) await queueRun(application);
  await startWorker(application);
  // Any moment of a run is as likely as another: if one takes 40 seconds, the kill comes 0 to 40
  // seconds after the worker was started.
  await wait(Math.random() * runMs);
  // Has to be read before the kill, while the status still tells what the kill interrupts. Kills
  // between runs are allowed but not counted as hits.
  if (records.runAttempts.where({ status: ['PREPARING', 'RUNNING'] }).first()) hits += 1;
  await application.stop('kill');
  noteKeptEvents();
  if (kill % 10 === 0) console.log(`${kill} kills, ${runs.length} runs, ${kept.size} events kept`);
}

// After the last kill the application gets the time to finish everything, together with one new
// run that nothing disturbs.
application = await open();
await queueRun(application);
await startWorker(application);
await waitForVerdicts(application);
await application.stop();

/**
 * The service's records are read before it is stopped, and only after each run has its verdict.
 */
const faults = findFaults();
for (const runId of runs) {
  const [verdict = 'none'] = verdictsOf(runId);
  endings[verdict] = (endings[verdict] ?? 0) + 1;
}
// An interrupted run may end with another verdict, which is only counted in `endings`; the
// undisturbed last one has to pass.
if (verdictsOf(runs.at(-1) ?? '')[0] !== 'PASSED') faults.push('The phone does not work any more');
console.log(`${kills} kills, ${hits} within ${runs.length} runs, ${kept.size} events kept:`, endings);
console.log(faults.length > 0 ? faults.join('\n') : 'Every event and every verdict counts once.');
await service.stop();
removeFolder(profile);
// The exit code tells a calling script whether there were faults.
process.exit(faults.length > 0 ? 1 : 0);
