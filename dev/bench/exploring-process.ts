/* Explores an app as the application's main process does, and notes what that costs it. */
import { subscribe } from 'node:diagnostics_channel';
import { monitorEventLoopDelay, performance } from 'node:perf_hooks';
import { setTimeout as wait } from 'node:timers/promises';
import { openComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import type { Picture } from '../../main/core/picture.ts';
import { openTemporaryFolder } from '../../main/core/storage/temporary-folder.fixture.ts';
import { type NativeImage, nativeImage } from '../shell/native-image.ts';
import type { ExplorerInput } from '../test/explore-until-killed.ts';
import { openExploringEngine } from '../test/exploring-engine.ts';
import { readKeptMemory } from './kept-memory.ts';

/**
 * Read from this process's first argument as JSON, so only plain data fits in here. Without
 * `isWatched`, opening the preview throws.
 */
export type Exploration = Omit<ExplorerInput, 'left'> & { isWatched: boolean };
/** Times in milliseconds, memory in megabytes. */
export type ExplorationCost = {
  /** How long each step took, and how much of it was not spent waiting for the phone or the service. */
  steps: { wholeMs: number; ownMs: number }[];
  /**
   * The longest delay of the event loop between the start of the engine and the end of the
   * exploration.
   */
  longestHoldMs: number;
  keptMemory: number;
};

/** As often as an open page. */
const askingMs = 2000;

/**
 * Comes first, as the computer, the folder and the engine below are all made from it.
 */
const { origin, path, phoneTools, selection, isWatched }: Exploration = JSON.parse(process.argv[2] ?? '');

/** The time for which at least one request has been under way. */
const requests = { count: 0, since: 0, totalMs: 0 };
/**
 * Running totals at the start of each decision; what a step cost is the difference between two
 * neighbours.
 */
const decisions: { at: number; activeMs: number; requestsMs: number }[] = [];
// Has to be in place before the engine starts, or a request could end that was never counted.
subscribe('undici:request:create', (message) => {
  const { request } = message as { request: { path: string } };
  const at = performance.now();
  // Noted before this request is counted, so its own waiting time falls into the step that begins
  // here.
  if (request.path.endsWith('/decisions')) {
    const { active: activeMs } = performance.eventLoopUtilization();
    decisions.push({ at, activeMs, requestsMs: requests.totalMs });
  }
  // Requests that overlap count once: one from 0 to 100 ms and one from 50 to 150 ms add 150 ms,
  // not 200.
  if (requests.count === 0) requests.since = at;
  requests.count += 1;
});
// A failed request has to lower the count too, or it would never reach zero again and no more
// waiting time would be added.
for (const end of ['undici:request:trailers', 'undici:request:error'])
  subscribe(end, () => {
    requests.count -= 1;
    if (requests.count === 0) requests.totalMs += performance.now() - requests.since;
  });

const toPicture = (image: NativeImage): Picture => ({
  ...image.getSize(),
  // Wraps the result anew, so that the smaller picture carries its own width and height.
  resize: (width, height) => toPicture(image.resize({ width, height })),
  toPng: () => image.toPNG(),
  toJpeg: (quality) => image.toJPEG(quality),
});
function decodePicture(file: Buffer): Picture | undefined {
  const image = nativeImage.createFromBuffer(file);
  // Bytes that cannot be decoded give an empty image rather than an error.
  return image.isEmpty() ? undefined : toPicture(image);
}

const folder = { path, cipher: openTemporaryFolder().folder.cipher };
const computer = openComputer(folder, origin);
const engine = openExploringEngine(computer, folder, phoneTools, selection, decodePicture);
if (!isWatched)
  engine.discoveryPreviewStore.open = () => {
    throw new Error('Nobody watches');
  };
// The shell's stand-in loads its codecs with the first picture.
nativeImage.createFromBitmap(Buffer.alloc(4), { width: 1, height: 1 }).toPNG();

/**
 * Waits and collects garbage, so it has to be over before the delay is watched.
 */
const memoryBefore = await readKeptMemory();
const delay = monitorEventLoopDelay({ resolution: 1 });
delay.enable();
await engine.start();
for (;;) {
  const { phase, errorCode } = engine.controller.getState();
  if (phase === 'FINISHED') break;
  // Both phases need somebody to step in, and here nobody does; without the error the loop would
  // go on for ever.
  if (phase === 'WAITING_USER' || phase === 'RECOVERY_REQUIRED') throw new Error(`${phase} ${errorCode}`);
  await wait(askingMs);
}
// Comes before the last reading of memory, whose forced collections would otherwise count as
// holds.
delay.disable();

const cost: ExplorationCost = {
  steps: decisions.slice(1).map(({ at, activeMs, requestsMs }, index) => {
    // `slice(1)` shifts the index by one, so `decisions[index]` is the decision before this one.
    // Four decisions give three steps.
    const last = decisions[index] ?? { at, activeMs, requestsMs };
    const wholeMs = at - last.at;
    const unaskedMs = wholeMs - (requestsMs - last.requestsMs);
    // In a step of 3000 ms with 2600 ms of requests, 400 ms are unasked; if the process was active
    // for 700 ms, part of that ran beside a request, and 700 counts.
    return { wholeMs, ownMs: Math.max(activeMs - last.activeMs, unaskedMs) };
  }),
  longestHoldMs: delay.max / 1e6,
  keptMemory: (await readKeptMemory()) - memoryBefore,
};
// Exits only once the message is handed over, as an earlier exit could lose it.
process.send?.(cost, () => process.exit());
