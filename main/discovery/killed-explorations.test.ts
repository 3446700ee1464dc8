import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { openDevices } from '../../dev/devices/devices.ts';
import type { Command } from '../../dev/devices/screen/phone-memory.ts';
import { startService } from '../../dev/service/service.ts';
import { trustCertificate } from '../../dev/service/trust.ts';
import { createRandom } from '../../dev/test/create-random.ts';
import { openExploringComputer } from '../../dev/test/exploring-computer.ts';
import { startAutomation } from '../../dev/test/start-automation.ts';
import { testLimitMs } from '../../dev/test/time-limits.ts';
import type { DiscoveryRunRef } from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryState } from '../../shared/contracts/discovery/discovery-state.ts';

/** A long series is given its number of kills, and a seed that gives each series moments of its own. */
const kills = Number(process.env.VOSTREL_KILLS ?? 3);
const random = createRandom(Number(process.env.VOSTREL_KILLS_SEED ?? 1));
const report = kills > 3 ? console.log : () => {};

/** The action of the AI that a command on the phone carries out. */
const actions: Partial<Record<Command['name'], string>> = {
  click: 'TAP ',
  performActions: 'SCROLL ',
  back: 'BACK ',
};

test(
  'an application killed at any moment does nothing twice, makes nothing up and can explore again',
  async () => {
    const { control, computer, expectSoundLog, listSessions } = await setUp();
    const { discoveryRuns } = control.records;
    const lastRun = () => discoveryRuns.where({}).all().at(-1);

    /** How long the last whole run took. */
    let runMs = 0;
    async function exploreToTheEnd(): Promise<DiscoveryState> {
      const begun = performance.now();
      const { start, finish } = computer.openEngine(computer.restart());
      await start();
      const end = await finish();
      runMs = performance.now() - begun;
      return end;
    }
    /** Returns the run that was left, if there is one already. */
    async function exploreAndDie(left?: DiscoveryRunRef) {
      const last = left ? undefined : lastRun()?.id;
      const { kill, begins } = computer.exploreElsewhere(left);
      await begins();
      await wait(random() * runMs);
      await kill();
      const run = lastRun();
      return run?.id === last ? undefined : run;
    }
    await exploreToTheEnd();

    for (let kill = 1; kill <= kills; kill += 1) {
      control.explorer.questionAt = random() < 0.3 ? 2 : null;
      let told = `${kill}: killed`;
      const explore = async (left?: DiscoveryRunRef) => {
        const run = await expectSoundLog(() => exploreAndDie(left));
        told += run ? ` at ${run.status} ${run.version}` : ' before its run';
        return run;
      };
      const run = await explore();
      const mayGoOn = run?.status === 'PREPARING' || run?.status === 'EXPLORING';
      if (mayGoOn && random() < 0.5) await explore({ projectId: run.projectId, runId: run.id });
      report(told);

      const end = await expectSoundLog(exploreToTheEnd);
      expect(end, told).toMatchObject({ outcome: 'COMPLETED', errorCode: null });
      expect(await listSessions(), told).toEqual([]);
      const ends = discoveryRuns.where({}).values('status');
      expect(['COMPLETED', 'CANCELLED'], told).toEqual(expect.arrayContaining([...new Set(ends)]));
    }
  },
  (kills + 1) * testLimitMs,
);

async function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-killed-'));
  const devices = openDevices(folder);
  const automation = await startAutomation(devices.environment.ANDROID_SDK_ROOT);
  const service = await startService();
  trustCertificate(service.certificate.cert);
  onTestFinished(async () => {
    await Promise.all([automation.stop(), service.stop()]);
    rmSync(folder, { recursive: true, force: true });
  });
  const { control } = service;
  control.explorer.screenLimit = 4;
  // These late replies make most kills fall between an action and its report.
  const agentPath = 'POST /api/mobile-automation/agents/discovery-runs/:runId';
  for (const step of ['actions', 'asset-batches', 'asset-batches/:batchRef/apply', 'asset-plan/finalize'])
    control.holdReply(`${agentPath}/${step}`, 100);
  const computer = await openExploringComputer(service, devices, automation.origin);
  const { phone } = computer;
  phone.behave({ createSession: { lastsMs: 100 }, click: { lastsMs: 50 } });

  async function ask(path: string) {
    const reply = await fetch(automation.origin + path);
    return ((await reply.json()) as { value: unknown }).value;
  }
  const listSessions = async () => (await ask('/appium/sessions')) as { id: string }[];

  /** Explores, and compares what the phone was told meanwhile with what the service knows of. */
  async function expectSoundLog<Result>(explore: () => Promise<Result>): Promise<Result> {
    const { discoveryTransitions, decidedSteps } = control.records;
    const [told, known] = [phone.commands.length, discoveryTransitions.where({}).count()];
    const result = await explore();
    // The phone takes one command after the other, so its answer means that all earlier ones are done.
    for (const { id } of await listSessions()) await ask(`/session/${id}/orientation`);

    const done = phone.commands.slice(told).map(({ name }) => actions[name] ?? '');
    const steps = discoveryTransitions.where({}).all().slice(known);
    const expected = steps.map(({ actionKey, phase }) => {
      const type = decidedSteps.where({ actionKey }).first()?.decision.action?.type;
      // Whether the last action before a kill was done is not known.
      return type === 'WAIT' ? '' : `(${type} )${phase === 'OBSERVED' ? '' : '?'}`;
    });
    expect(done.join('')).toMatch(new RegExp(`^${expected.join('')}$`));
    return result;
  }
  return { control, computer, expectSoundLog, listSessions };
}
