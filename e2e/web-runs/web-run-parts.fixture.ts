import { execFile } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { DevelopmentKeychain } from '../../dev/shell/safe-storage.ts';
import { osCipher } from '../../main/core/storage/os-cipher.ts';
import type { BrowserWorkerPlan } from '../../main/web-runs/browser/browser-worker-plan.ts';
import { openWebRunJournal } from '../../main/web-runs/journal/web-run-journal.ts';
import type { WebRunEvent } from '../../shared/contracts/web-runs/web-run-event.ts';

const execute = promisify(execFile);

/** The programs of a run beside the application, in the order in which they appear. */
export type RunPart = 'worker' | 'gate' | 'browser';

const isPart: Record<RunPart, (commandLine: string, plan: BrowserWorkerPlan) => boolean> = {
  worker: (line, { nonce }) => line.includes(nonce),
  gate: (line, { directory }) => line.includes('web-browser-exec-gate') && line.includes(directory),
  // The shell that runs the gate becomes the browser.
  browser: (line, { browserNonce }) => line.includes(browserNonce),
};

type RunningProcess = { pid: number; groupId: number; line: string };

/** Without those that have ended and only wait for somebody to notice. */
async function listProcesses(): Promise<RunningProcess[]> {
  const columns = ['-o', 'pid=,pgid=,stat=,args='];
  const { stdout } = await execute('ps', ['-axww', ...columns], { maxBuffer: 16_777_216 });
  return stdout.split('\n').flatMap((row) => {
    const [, pid, groupId, line] = /^\s*(\d+)\s+(\d+)\s+[^Z\s]\S*\s+(.*)$/.exec(row) ?? [];
    return line === undefined ? [] : [{ pid: Number(pid), groupId: Number(groupId), line }];
  });
}

/** Reads along what the application of this profile writes down about its web runs. */
export function watchJournal(profile: string) {
  const cipher = osCipher(new DevelopmentKeychain(profile));
  const journal = openWebRunJournal({ path: profileLayout(profile).userData, cipher });
  const marks = new Set<string>();
  /** A browser's own processes bear no mark, but they stay in its group. */
  const groups = new Set<number>();
  /** Every event that was on the disk, by its run and its place there. */
  const kept = new Map<string, { runId: string; event: WebRunEvent }>();

  function look() {
    const { active, outboxes } = journal.read();
    const plan = active?.browserWorker;
    if (plan) for (const mark of [plan.nonce, plan.browserNonce]) marks.add(mark);
    for (const known of [plan?.process, active?.browserProcess])
      if (known) groups.add(known.groupId ?? known.pid);
    for (const { runId, pendingEvents } of [...outboxes, ...(active ? [active] : [])])
      for (const event of pendingEvents)
        kept.set(`${runId} ${event.sequence}`, { runId: runId ?? '', event });
    return active;
  }

  /** The processes of every run so far. */
  async function listLiving(): Promise<RunningProcess[]> {
    const all = await listProcesses();
    const isMarked = ({ line }: RunningProcess) => [...marks].some((mark) => line.includes(mark));
    for (const { groupId } of all.filter(isMarked)) groups.add(groupId);
    const living = all.filter(({ groupId }) => groups.has(groupId));
    // Somebody else may get their numbers.
    if (living.length === 0) groups.clear();
    return living;
  }

  return {
    kept,
    look,
    listLiving,
    /** Answers the part's process as soon as there is one, unless none appears any more. */
    async waitFor(part: RunPart, withinMs: number): Promise<RunningProcess | undefined> {
      const deadline = performance.now() + withinMs;
      while (performance.now() < deadline) {
        const plan = look()?.browserWorker;
        const found = plan && (await listLiving()).find(({ line }) => isPart[part](line, plan));
        if (found) return found;
        await wait(10);
      }
      return undefined;
    },
  };
}
