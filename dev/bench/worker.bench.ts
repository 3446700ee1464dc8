/*
 * Measures two costs of the device worker: how long a cycle without a run blocks the event loop,
 * and how long a step pauses between its WebDriver commands. The first uses copies of an outbox
 * filled directly through SQL. The second runs whole jobs through AgentWorker and compares them
 * with a plain loop that sends the same commands, writes twice and makes one request. Both parts
 * share a credential and a temporary folder and run one after the other, so neither disturbs the
 * other's times.
 */
import { once } from 'node:events';
import { cpSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as wait } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { ExecutionCredential } from '../../main/core/agent/agent-credential.ts';
import { fetchAsAgent } from '../../main/core/agent/fetch-as-agent.ts';
import { readData } from '../../main/core/http/fetch-api.ts';
import { ClaimNote } from '../../main/devices/runs/outbox/claim-note.ts';
import { outboxFileName } from '../../main/devices/runs/outbox/outbox-file-name.ts';
import { localAttempt, record } from '../../main/devices/runs/outbox/outbox-records.fixture.ts';
import { SqliteResultOutbox } from '../../main/devices/runs/outbox/sqlite-result-outbox.ts';
import { OutboxActivity } from '../../main/devices/runs/outbox-summary/outbox-activity.ts';
import { AgentWorker } from '../../main/devices/runs/worker/agent-worker.ts';
import { ClaimMemory } from '../../main/devices/runs/worker/claim-memory.ts';
import { runWorkerCycle } from '../../main/devices/runs/worker/run-worker-cycle.ts';
import { WebDriverClient } from '../../main/devices/webdriver/webdriver-client.ts';
import { removeFolder } from '../test/remove-folder.ts';
import { compare, type Figure } from './figure.ts';

const deviceId = 'phone-1';
const sentEvents = 10_000;
const steps = 100;
const rounds = 20;

/** What a worker holds up while nothing is queued, and what it adds to the commands of a step. */
export async function measure(): Promise<Figure[]> {
  // The servers have a thread of their own, so their work does not block the event loop that is
  // measured here.
  const servers = new Worker(new URL('run-servers.ts', import.meta.url));
  const [origin] = await once(servers, 'message');
  const folder = mkdtempSync(join(tmpdir(), 'vostrel-bench-'));
  const credential = {
    serverUrl: String(origin),
    userId: 'mina',
    agentId: 'agent',
    name: 'Bench',
    token: 'token',
    projectIds: ['prj_1'],
  };
  try {
    return [...(await measureIdleCycles(credential, folder)), await measureSteps(credential, folder)];
  } finally {
    await servers.terminate();
    removeFolder(folder);
  }
}

/** The longest time for which a cycle without a run lets nothing else happen, over a file full of sent events. */
async function measureIdleCycles(credential: ExecutionCredential, folder: string): Promise<Figure[]> {
  // The controller itself is not kept, so nothing can abort this signal; the cycles run to their
  // own end.
  const { signal } = new AbortController();
  const { serverUrl, userId, agentId } = credential;
  const identity = { serverUrl, userId, agentId };
  const full = join(folder, 'full');
  // Filling takes long, so it is done once and each round copies the result. The name is made from
  // the same identity, platform and device that the cycle is given below.
  await fillOutbox(join(full, outboxFileName(identity, 'android', deviceId)), identity);

  // Each keeps its smallest value over all rounds, as chance delays only add time: longest holds
  // of 14, 11 and 19 ms count as 11.
  let [first, later] = [Infinity, Infinity];
  for (let round = 0; round < rounds; round += 1) {
    const outboxFolder = join(folder, `${round}`);
    // A file at a new place is checked as in a new process.
    cpSync(full, outboxFolder, { recursive: true });
    // Each call makes a new OutboxActivity and ClaimMemory, so the second cycle of a round
    // remembers nothing of the first through these.
    const cycle = () =>
      runWorkerCycle(
        {
          agentRegistry: { withExecutionCredential: (task) => task(credential, signal) },
          auth: { createWorkerRunSummaryAccess: refuse, createRevokedAttemptCleanupAccess: refuse },
          deviceBridge: {
            listDevices: async () => [{ deviceId, platform: 'android', status: 'READY', isRealDevice: true }],
            readEmulatorName: refuse,
            readInstalledAndroidBuild: refuse,
            hasAndroidApp: refuse,
          },
          automationServer: serverUrl,
          assertConsent: () => {},
          mobileSecretVault: { resolve: refuse },
          readIosSigning: refuse,
          outboxFolder,
          outboxActivity: new OutboxActivity(),
          artifactCipher: { available: () => false, encrypt: refuse, decrypt: refuse },
          workerConsent: { takeResumeArtifactUploads: () => false },
          claimMemory: new ClaimMemory(),
          currentEngine: () => ({ hasOwnServer: true, ensure: refuse }),
        },
        { deviceId, platform: 'android' },
        () => {},
        signal,
      );
    // The order matters: the first cycle meets a file at a new place, the second the same file
    // again.
    first = Math.min(first, await longestHold(cycle));
    later = Math.min(later, await longestHold(cycle));
  }
  return [
    {
      name: 'First cycle over 10,000 sent events holds the main process',
      value: first,
      limit: 50,
      unit: 'ms',
    },
    { name: 'Every later cycle', value: later, limit: 50, unit: 'ms' },
  ];
}

/**
 * Fills the places that an idle cycle, or a job made of taps alone, has no use for. As it returns
 * never, it fits whatever signature is asked for, and a call shows itself as an error instead of
 * adding unnoticed work to the times.
 */
function refuse(): never {
  throw new Error('Not part of an idle cycle');
}

async function longestHold(work: () => Promise<{ status: string }>): Promise<number> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  // Counted is only what happens between two looks at the clock.
  await wait(5);
  const { status } = await work();
  await wait(5);
  delay.disable();
  // A cycle that ended otherwise did other work than what is to be measured, so its time is worth
  // nothing here.
  if (status !== 'idle') throw new Error(`The cycle was ${status}`);
  // The histogram counts in nanoseconds: 11,500,000 become 11.5 ms.
  return delay.max / 1e6;
}

async function fillOutbox(path: string, identity: Parameters<typeof SqliteResultOutbox.open>[1]) {
  // Opening the outbox once creates its file and tables; it is closed again before a plain
  // connection writes to them.
  (await SqliteResultOutbox.open(path, identity)).close();
  const file = new DatabaseSync(path);
  // Neither insert names its columns, so the values must match the tables in number and order. A
  // change to the outbox's tables has to be followed here.
  const addExecution = file.prepare('INSERT INTO outbox_executions VALUES (?, ?, ?, ?, 1, 1)');
  const addEvent = file.prepare('INSERT INTO outbox_events VALUES (?, ?, ?, ?, ?)');
  const now = Date.now();
  // One transaction for all rows; otherwise each of the roughly 10,000 inserts would be a commit
  // of its own.
  file.exec('BEGIN');
  for (let index = 0; index < sentEvents; index += 1) {
    // Every 100 events in a row share an attempt: index 250 belongs to a2, with 50 as its place
    // there.
    const attemptId = `a${Math.floor(index / steps)}`;
    const event = record(index % steps, attemptId);
    const { runId, projectId, fencingToken } = localAttempt(attemptId);
    // The execution is added once for each attempt, along with its first event and ahead of that
    // event's row.
    if (event.sequence === 0) addExecution.run(attemptId, runId, projectId, fencingToken);
    const text = JSON.stringify({ ...event, userId: identity.userId, createdAt: now });
    addEvent.run(event.id, attemptId, event.sequence, text, now);
  }
  file.exec('COMMIT');
  file.close();
}

/** Notes how much time passes between the last command of a step and the first of the next one. */
class TimedClient extends WebDriverClient {
  shortestPause = Infinity;
  /**
   * Before any tap the pause comes out as Infinity, which leaves the minimum as it is.
   */
  #lastCommand = -Infinity;

  override findElements(...search: Parameters<WebDriverClient['findElements']>) {
    // Taken before the search is sent, so the pause holds no time of the command itself: a tap
    // answered at 100 ms and a search at 104 ms make 4.
    this.shortestPause = Math.min(this.shortestPause, performance.now() - this.#lastCommand);
    return super.findElements(...search);
  }

  override async tapElement(...tap: Parameters<WebDriverClient['tapElement']>) {
    await super.tapElement(...tap);
    // Set only once the tap is answered; one that fails leaves the earlier mark.
    this.#lastCommand = performance.now();
  }
}

async function measureSteps(credential: ExecutionCredential, folder: string): Promise<Figure> {
  const { serverUrl, userId, agentId } = credential;
  const { signal } = new AbortController();
  // One outbox serves all rounds and grows with them, as it would on a device in use.
  const outbox = await SqliteResultOutbox.open(join(folder, 'run.sqlite'), { serverUrl, userId, agentId });
  const bare = new DatabaseSync(join(folder, 'bare.sqlite'));
  // With a write-ahead log, FULL syncs the log at each commit. A lower level would leave that out,
  // and the inserts would no longer stand for durable writes.
  bare.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; CREATE TABLE events (record TEXT)');
  const insert = bare.prepare('INSERT INTO events VALUES (?)');
  const event = record(0);

  let attempt = 0;
  const run = async () => {
    // The number gives each job an attempt of its own in the shared outbox: run1, run2 and so on.
    attempt += 1;
    const driver = new TimedClient({ serverUrl, platform: 'android', deviceId });
    const worker = new AgentWorker({
      credential,
      driver,
      outbox,
      claimNote: new ClaimNote(join(folder, 'run.sqlite')),
      signal,
      captureScreen: refuse,
      resolveSecret: refuse,
      readAndroidBuild: refuse,
      hasAndroidApp: refuse,
      proveSessionGone: refuse,
      onEventTransfer: () => {},
      onEventRefusal: refuse,
    });
    const tap = { action: 'tap', selectorValue: 'start' };
    const { overallVerdict } = await worker.runJob({
      ...localAttempt(`run${attempt}`),
      claimed: true,
      scenario: {
        protocolVersion: 1,
        platform: 'android',
        appId: 'example.app',
        steps: Array.from({ length: steps }, (_, index) => ({ id: `${index}`, ...tap })),
      },
    });
    if (overallVerdict !== 'PASSED') throw new Error(`The run was ${overallVerdict}`);
    // A hundred steps have 99 pauses between them; the shortest is the one least disturbed by
    // anything else.
    return driver.shortestPause;
  };
  // Between the same commands, as a tight loop would find everything warm.
  const keepAndSend = async () => {
    const driver = new TimedClient({ serverUrl, platform: 'android', deviceId });
    await driver.startSession('example.app');
    for (let step = 0; step < steps; step += 1) {
      const [element] = await driver.findElements('resourceId', 'start');
      await driver.tapElement(element?.id ?? '');
      // The event is written before it is sent, and its ID after the answer has been read. Both
      // inserts and the request thus fall between this tap and the next search, which is the pause
      // that the client notes.
      insert.run(JSON.stringify(event));
      const body = { events: [event] };
      await readData(await fetchAsAgent(credential, 'events', { method: 'POST', body }));
      insert.run(event.id);
    }
    return driver.shortestPause;
  };
  const [added, needed] = await compare(rounds, run, keepAndSend);
  outbox.close();
  bare.close();
  const name = 'A step beside its commands, against two durable writes and a request';
  // If the worker pauses for 6 ms where the bare loop needs 5, the value is 1.2.
  return { name, value: added / needed, limit: 1.5, unit: 'times' };
}
