import { execFileSync, spawn } from 'node:child_process';
import { chmodSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from './remove-folder.ts';

/**
 * Whatever the tests start ends with them, also when they are killed and can end nothing themselves. All of it inherits
 * a folder for temporary files, by which the program in this file finds it.
 */
export default function leaveNothing(): void {
  // There nobody can read another program's environment.
  if (process.platform === 'win32') return;
  // The sockets of browsers lie in there, and macOS allows their paths 104 characters.
  const folder = mkdtempSync(join(tmpdir(), 'vt-'));
  // A test that gives up its rights as root still has to reach its files.
  chmodSync(folder, 0o755);
  process.env.TMPDIR = folder;
  spawn(process.execPath, [import.meta.filename, folder], {
    // A terminal, and many a CI, ends the whole process group of the tests.
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  }).unref();
}

if (import.meta.main) {
  const [folder = ''] = process.argv.slice(2);
  const tests = process.ppid;
  const npm = findNpm(tests, listPrograms());
  // An npm that is killed takes nobody along.
  const watch = setInterval(() => npm && !send(0, npm) && send('SIGTERM', tests), 500);
  // The tests hold the other end as long as they live.
  process.stdin.resume().once('close', () => {
    clearInterval(watch);
    endAll(folder);
    removeFolder(folder);
  });
}

type Program = { pid: number; parent: number; line: string };

/** All others, each with its environment behind its command line. */
function listPrograms(): Program[] {
  const all = process.platform === 'darwin' ? '-AEww' : 'axeww';
  const output = execFileSync('ps', [all, '-o', 'pid=,ppid=,command='], { maxBuffer: Infinity });
  const rows = output.toString().matchAll(/^ *(\d+) +(\d+) (.*)$/gm);
  return Array.from(rows, ([, pid, parent, line = '']) => ({
    pid: Number(pid),
    parent: Number(parent),
    line,
  })).filter(({ pid, parent }) => pid !== process.pid && parent !== process.pid);
}

function endAll(folder: string): void {
  const left = listPrograms().filter(({ line }) => line.includes(folder));
  for (const { pid } of left) send('SIGKILL', pid);
  // One of them may just have started another.
  if (left.length > 0) endAll(folder);
}

/** The npm that a program was started with, whatever is between them. */
function findNpm(pid: number, programs: Program[]): number | undefined {
  const program = programs.find((one) => one.pid === pid);
  const isNpm = /^(\S*node )?\S*np[mx] /.test(program?.line ?? '');
  return program && !isNpm ? findNpm(program.parent, programs) : program?.pid;
}

/** Answers whether there was somebody to take the signal. */
function send(signal: NodeJS.Signals | 0, pid: number): boolean {
  try {
    return process.kill(pid, signal);
  } catch {
    return false;
  }
}
