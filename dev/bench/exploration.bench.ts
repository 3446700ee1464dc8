import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { openComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import { openTemporaryFolder } from '../../main/core/storage/temporary-folder.fixture.ts';
import { type Devices, openDevices } from '../devices/devices.ts';
import { type Service, startService } from '../service/service.ts';
import { connectAgentPhone } from '../test/connect-agent-phone.ts';
import { removeFolder } from '../test/remove-folder.ts';
import type { CommandTimes } from './endless-app.ts';
import type { Exploration, ExplorationCost } from './exploring-process.ts';
import type { Figure } from './figure.ts';

const decisions = 'POST /api/mobile-automation/agents/discovery-runs/:runId/decisions';
const thinkingMs = 3000;
const phoneMs = { getCurrentPackage: 100, getPageSource: 200, getScreenshot: 250 };
const watchedScreens = 13;

/** What exploring an app costs the main process, and what the live picture costs the exploration. */
export async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const devices = openDevices(folder);
  const service = await startService();
  try {
    const { steps, longestHoldMs, keptMemory } = await explore(service, devices);

    service.control.holdReply(decisions, thinkingMs);
    service.control.explorer.screenLimit = watchedScreens;
    const [watched, alone] = await Promise.all(
      [true, false].map((isWatched) => explore(service, devices, { lastsMs: phoneMs, isWatched })),
    );
    const meanStep = (cost = watched) =>
      (cost?.steps ?? []).reduce((sum, { wholeMs }) => sum + wholeMs, 0) / (cost?.steps.length ?? 0);
    const longer = (meanStep(watched) / meanStep(alone) - 1) * 100;
    return [
      {
        name: "A step's time but for phone and service",
        value: median(steps.map(({ ownMs }) => ownMs)),
        limit: 150,
        unit: 'ms',
      },
      { name: 'A step is longer by the live picture', value: longer, limit: 10, unit: '%' },
      {
        name: `Longest hold of the main process in ${steps.length} steps`,
        value: longestHoldMs,
        limit: 100,
        unit: 'ms',
      },
      { name: 'Memory kept after them', value: keptMemory, limit: 50, unit: 'MB' },
    ];
  } finally {
    await service.stop();
    removeFolder(folder);
  }
}

const median = (values: number[]) =>
  values.toSorted((one, other) => one - other)[values.length >> 1] ?? Number.NaN;

/** Explores with a computer and a phone of its own. */
async function explore(
  service: Service,
  devices: Devices,
  { lastsMs = {}, isWatched = true }: { lastsMs?: CommandTimes; isWatched?: boolean } = {},
): Promise<ExplorationCost> {
  const temporary = openTemporaryFolder();
  const { path } = temporary.folder;
  const { auth, registry } = openComputer(temporary.folder, service.origin);
  auth.getCore().session.accept(service.control.signIn('seoyeon'));
  const phone = new Worker(new URL('endless-app.ts', import.meta.url), { workerData: lastsMs });
  const [automationServer] = (await once(phone, 'message')) as [string];
  const computer = { registry, name: path };
  const { phoneTools, selection } = await connectAgentPhone(computer, service, devices, automationServer);

  const exploration: Exploration = { origin: service.origin, path, phoneTools, selection, isWatched };
  const explorer = fork(join(import.meta.dirname, 'exploring-process.ts'), [JSON.stringify(exploration)], {
    execArgv: ['--import', join(import.meta.dirname, '../service/trust.ts')],
    env: { ...process.env, TMPDIR: path, NODE_EXTRA_CA_CERTS: service.certificate.file },
  });
  const failed = once(explorer, 'exit').then(() => Promise.reject(new Error('The exploration failed')));
  try {
    const [cost] = await Promise.race([once(explorer, 'message'), failed]);
    return cost as ExplorationCost;
  } finally {
    explorer.kill();
    await phone.terminate();
    temporary[Symbol.dispose]();
  }
}
