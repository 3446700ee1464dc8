import { execFile } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { profileLayout } from '../dev/shell/profile-layout.ts';
import { DevelopmentKeychain } from '../dev/shell/safe-storage.ts';
import { osCipher } from '../main/host/storage/os-cipher.ts';
import type { BrowserWorkerPlan } from '../main/web-runs/browser/browser-worker-plan.ts';
import { openWebRunJournal } from '../main/web-runs/journal/web-run-journal.ts';
import type { WebRunEvent } from '../shared/contracts/web-runs/web-run-event.ts';

const execute = promisify(execFile);

/** The programs of a run beside the application, in the order in which they appear. */
export type RunPart = 'worker' | 'gate' | 'browser';

const isPart: Record<RunPart, (commandLine: string, plan: BrowserWorkerPlan) => boolean> = {
  worker: (line, { nonce }) => line.includes(nonce),
  gate: (line, { directory }) => line.includes('web-browser-exec-gate') && line.includes(directory),
  // The shell that runs the gate becomes the browser.
  browser: (line, { browserNonce }) => line.includes(browserNonce),
};

async function listCommandLines(): Promise<{ pid: number; line: string }[]> {
  const { stdout } = await execute('ps', ['-axww', '-o', 'pid=,args='], { maxBuffer: 16_777_216 });
  return stdout.split('\n').map((line) => ({ pid: Number.parseInt(line, 10), line }));
}

/** Reads along what the application of this profile writes down about its web runs. */
export function watchJournal(profile: string) {
  const cipher = osCipher(new DevelopmentKeychain(profile));
  const journal = openWebRunJournal({ path: profileLayout(profile).userData, cipher });
  const marks = new Set<string>();
  /** Every event that was on the disk, by its run and its place there. */
  const kept = new Map<string, { runId: string; event: WebRunEvent }>();

  function look() {
    const { active, outboxes } = journal.read();
    const plan = active?.browserWorker;
    if (plan) for (const mark of [plan.nonce, plan.browserNonce]) marks.add(mark);
    for (const { runId, pendingEvents } of [...outboxes, ...(active ? [active] : [])])
      for (const event of pendingEvents)
        kept.set(`${runId} ${event.sequence}`, { runId: runId ?? '', event });
    return active;
  }

  async function find(part: RunPart): Promise<number | undefined> {
    const plan = look()?.browserWorker;
    if (!plan) return undefined;
    return (await listCommandLines()).find(({ line }) => isPart[part](line, plan))?.pid;
  }

  return {
    kept,
    look,
    /** Answers the part's process as soon as there is one, unless none appears any more. */
    async waitFor(part: RunPart, withinMs: number): Promise<number | undefined> {
      const deadline = performance.now() + withinMs;
      while (performance.now() < deadline) {
        const pid = await find(part);
        if (pid !== undefined) return pid;
        await wait(10);
      }
      return undefined;
    },
    /** The processes of every run so far. */
    async listLiving(): Promise<string[]> {
      const lines = (await listCommandLines()).map(({ line }) => line);
      return lines.filter((line) => [...marks].some((mark) => line.includes(mark)));
    },
  };
}
