import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process';
import type { Writable } from 'node:stream';

type ProgramGroupOptions = {
  environment: NodeJS.ProcessEnv;
  /** Ends the program. */
  signal: AbortSignal;
  onOutput: (text: string) => void;
  /** Receives standard error, which otherwise goes to `onOutput`. */
  onErrorOutput?: (text: string) => void;
  /** How long the program may take to end when it is asked to. */
  graceMs?: number;
};

/**
 * A program that may run for long and start others, as installers do. It leads a process group of its own, so that
 * all of them end with it.
 */
export class ProgramGroup {
  /** The exit code, `null` after a kill. Fails when the program cannot be started. */
  readonly ended: Promise<number | null>;
  readonly input: Writable;
  readonly #child: ChildProcessWithoutNullStreams;
  readonly #graceMs: number;
  #isOver = false;

  constructor(program: string, args: readonly string[], options: ProgramGroupOptions) {
    const { environment, signal, onOutput, onErrorOutput = onOutput, graceMs = 5000 } = options;
    signal.throwIfAborted();
    const child = spawn(program, args, {
      env: environment,
      detached: process.platform !== 'win32',
      windowsHide: true,
    });
    this.#child = child;
    this.#graceMs = graceMs;
    this.input = child.stdin;
    // A program may end without having read its input.
    child.stdin.on('error', () => {});
    child.stdout.setEncoding('utf8').on('data', onOutput);
    child.stderr.setEncoding('utf8').on('data', onErrorOutput);

    const end = () => this.end();
    signal.addEventListener('abort', end, { once: true });
    this.ended = new Promise<number | null>((resolve, reject) => {
      child.once('error', reject);
      child.once('close', resolve);
    }).finally(() => {
      this.#isOver = true;
      signal.removeEventListener('abort', end);
    });
    // Nobody has to wait for the program's end, so its failure must not count as unhandled.
    this.ended.catch(() => {});
  }

  get isRunning(): boolean {
    return !this.#isOver;
  }

  /** Asks the program and all that it started to end; what still runs after a moment is killed. */
  end(): void {
    if (this.#isOver) return;
    this.#signal('SIGTERM');
    setTimeout(() => {
      if (this.#isOver) return;
      this.#signal('SIGKILL');
      // A process that has left the group may hold the streams open for ever.
      this.#child.stdout.destroy();
      this.#child.stderr.destroy();
    }, this.#graceMs).unref();
  }

  #signal(name: NodeJS.Signals): void {
    const { pid } = this.#child;
    if (pid === undefined) return;
    if (process.platform === 'win32') {
      execFile('taskkill', ['/pid', `${pid}`, '/T', '/F'], () => {});
      return;
    }
    try {
      process.kill(-pid, name);
    } catch {
      // The whole group has ended by itself.
    }
  }
}
