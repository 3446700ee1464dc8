/*
 * Runs web tests over and over while killing the application or parts of the run at random
 * moments, and checks after each round that no process or file is left. The setup shares one
 * profile among all starts of the application, so a restart finds what the killed one wrote. A
 * round begins a run, kills during it, then recovers as a user could. At the end, the events seen
 * in the journal are compared with those the service holds.
 */
import { globSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../dev/service/service.ts';
import { readStart, watchRuns } from '../../dev/service/web-run-start.fixture.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { createRandom } from '../../dev/test/create-random.ts';
import { removeFolder } from '../../dev/test/remove-folder.ts';
import { testLimitMs } from '../../dev/test/time-limits.ts';
import { startTestedSite } from '../../dev/tested-site/site.ts';
import type { DesktopBridge } from '../../shared/contracts/channels/desktop-bridge.ts';
import { openApplication } from '../harness/application.ts';
import { withoutScreens } from '../harness/without-screens.ts';
import { allowLocalAddress, startWebRun } from './web-run.fixture.ts';
import { type RunPart, watchJournal } from './web-run-parts.fixture.ts';

declare const desktopBridge: DesktopBridge;

type Victim = RunPart | 'application';
const victims: Victim[] = ['application', 'gate', 'browser', 'worker'];

/** A long series is told its length, and a number that gives it moments of its own. */
const kills = Number(process.env.VOSTREL_KILLS ?? victims.length);
/**
 * Draws go out in the order of the calls. Within a round they are taken after the wait for a part,
 * so which victim gets which number also depends on which part appears first.
 */
const random = createRandom(Number(process.env.VOSTREL_KILLS_SEED ?? 1));
const report = kills > victims.length ? console.log : () => {};

test(
  'whatever of a web run is killed, and whenever: nothing stays, nothing is lost, and the next run works',
  async () => {
    const { run, killSome, comeBack, readState, service, journal, leftFiles, runs } = await setUp();
    await run();
    // The second run is the one timed, as the first also has to get the local address allowed. Its
    // length sets the span in which the kills fall.
    const begun = performance.now();
    await run();
    const runMs = performance.now() - begun;

    // The count rises only on a hit, so a round that met nothing is repeated with the same leading
    // victim.
    for (let kill = 0; kill < kills; ) {
      const others = victims.filter(() => random() < 0.25);
      // The leading victim goes round: at kill 5, 5 % 4 is 1, the gate. Each victim is also drawn
      // with a chance of one in four, and the set drops a double.
      const wanted = new Set([victims[kill % victims.length] ?? 'application', ...others]);
      const killed = await killSome([...wanted], runMs);
      // A run may be over before its moment has come.
      if (killed.length > 0) kill += 1;
      // The recovery happens while this text is built, so the checks below see the state after it.
      const told = `${kill}: without ${killed.join(', ') || 'a hit'}, works ${await comeBack()}`;
      report(told);
      expect(await journal.listLiving(), told).toEqual([]);
      expect(leftFiles(), told).toEqual([]);
    }

    await run();
    expect(await readState()).toMatchObject({ errorCode: null, undeliveredRunCount: 0 });
    expect(runs().filter(({ cleanupConfirmed }) => !cleanupConfirmed)).toEqual([]);
    const { webEvents } = service.control.records;
    // An array has to match in length as well, so an event that is missing or stored twice fails.
    for (const { runId, event } of journal.kept.values())
      expect(webEvents.where({ runId, sequence: event.sequence }).all()).toMatchObject([{ event }]);
    report(`${runs().length} runs, ${journal.kept.size} of their events waited on the disk`);
  },
  (kills + 1) * testLimitMs,
);

async function setUp() {
  const site = await startTestedSite();
  const service = await startService({ testedSite: site.origin });
  // Most kills so come between an event's arrival and the word of it.
  service.control.holdReply('POST /api/projects/:projectId/automation-runs/:runId/events', 100);
  const profile = mkdtempSync(join(tmpdir(), 'vostrel-kills-'));
  const { request } = await readStart(service, '/');
  const runs = watchRuns(service);
  // Only the first start signs in; later ones rely on the profile.
  const open = (more?: { signedIn: 'seoyeon' }) =>
    openApplication({ service, profile, pageScript: withoutScreens, ...more });
  // Replaced at each restart, so the helpers below read the variable anew and must not hold on to
  // its page.
  let application = await open({ signedIn: 'seoyeon' });
  let isDead = false;
  onTestFinished(async ({ task }) => {
    // A window that is killed still writes into the profile for a moment.
    await application.stop(task.result?.state === 'fail' ? 'kill' : 'quit');
    await Promise.all([service.stop(), site.stop()]);
    removeFolder(profile);
  });
  const journal = watchJournal(profile);

  async function restart(): Promise<void> {
    await application.stop();
    application = await open();
    isDead = false;
    await application.page.waitForFunction(() => 'desktopBridge' in globalThis);
  }

  const ask = () => application.page.evaluate(() => desktopBridge.getWebRunState());
  /** The state once nothing more comes by itself. */
  const readState = () =>
    vi.waitFor(async () => {
      // A failed expectation makes waitFor ask again, until the cleanup is confirmed or the run
      // waits for recovery with an error code.
      const state = await ask();
      const needsHelp = state.status === 'RECOVERY_REQUIRED' && state.errorCode !== null;
      expect(state.cleanupConfirmed || needsHelp).toBe(true);
      return state;
    });
  const isClean = async () => (await readState()).cleanupConfirmed;
  const pressRecover = () => application.page.evaluate(() => desktopBridge.recoverWebRun());

  /** Does what a user can do after a run that went wrong, and tells how much of it was needed. */
  async function comeBack(): Promise<string> {
    // Remembered first, because a restart resets it. A crash has then had its restart, and no
    // second one is tried.
    const hasCrashed = isDead;
    if (hasCrashed) await restart();
    if (await isClean()) return 'at once';
    await pressRecover();
    if (await isClean()) return 'after a press';
    if (!hasCrashed) {
      await restart();
      if (await isClean()) return 'after a restart';
    }
    throw new Error(`No run can start any more: ${JSON.stringify(await ask())}`);
  }

  /** Starts a run, if need be after a press of "recover", and settles once it is journaled. */
  async function begin(mayPress = true): Promise<void> {
    // The application may be killed while this reply is pending; the catch keeps that from
    // surfacing as an unhandled rejection.
    const reply = startWebRun(application.page, request).catch(() => undefined);
    const begun = vi.waitFor(() => void expect(journal.look()).not.toBeNull(), { interval: 5 });
    begun.catch(() => {});
    const refusal = await Promise.race([begun, reply]);
    // The journal's side of the race settles with undefined, so a value here is a reply that came
    // before any run was journaled.
    if (!refusal) return;
    if (!mayPress) throw new Error(`No run started: ${JSON.stringify(refusal)}`);
    await pressRecover();
    // Passing false allows one press only; a second refusal throws.
    await begin(false);
  }

  async function run(): Promise<void> {
    if (runs().length > 0) await begin();
    else await allowLocalAddress(application.page, begin);
    expect(await readState()).toMatchObject({ errorCode: null });
    expect(runs()[0]).toMatchObject({ status: 'COMPLETED', verdict: 'PASSED' });
  }

  /** Kills these during a run, each at a moment of its own, and answers which of them it met. */
  async function killSome(wanted: Victim[], runMs: number): Promise<Victim[]> {
    await begin();
    // Fixed before any part is awaited, so that late parts get a shorter span. If a run takes 4000
    // ms and the browser appears after 1500, 2500 are left, and a draw of 0.5 waits 1250. The gate
    // waits 300 ms at most, as it soon turns into the browser.
    const over = performance.now() + runMs;
    const killed: Victim[] = [];
    async function kill(victim: Victim): Promise<void> {
      const part = victim === 'application' ? undefined : await journal.waitFor(victim, runMs);
      const left = Math.max(0, over - performance.now());
      await wait(random() * (victim === 'gate' ? Math.min(left, 300) : left));
      if (victim === 'application') {
        // Set even if the run was already over, since the application needs a restart either way.
        // It counts as a hit only if the journal still holds an active run.
        isDead = true;
        await application.stop('kill');
        if (journal.look()) killed.push(victim);
      } else if (part && end(part.pid)) killed.push(victim);
    }
    await Promise.all(wanted.map(kill));
    return killed;
  }

  const leftFiles = () =>
    globSync(['web-run-workers/*', 'web-profiles/*'], { cwd: profileLayout(profile).userData });
  return { run, killSome, comeBack, readState, service, journal, leftFiles, runs };
}

/** Whether it still ran. */
function end(pid: number): boolean {
  try {
    // Throws when the process is already gone, which then counts as no hit.
    return process.kill(pid, 'SIGKILL');
  } catch {
    return false;
  }
}
