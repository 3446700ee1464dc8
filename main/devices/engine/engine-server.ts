import { setTimeout as wait } from 'node:timers/promises';
import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import { readServerStatus } from '../connected/read-server-status.ts';
import { OutputTail } from '../tools/output-tail.ts';
import { ProgramGroup } from '../tools/program-group.ts';
import { classifySetupFailure } from './classify-setup-failure.ts';
import { companionArguments } from './server-companion.ts';

type EngineServerOptions = {
  port: number;
  readEnvironment: () => NodeJS.ProcessEnv;
  signal: AbortSignal;
};

const statusMs = 2000;
const readinessRounds = 40;
const roundMs = 500;

/** The automation server, which answers on this computer alone. */
export class EngineServer {
  readonly #options: EngineServerOptions;
  #server: { program: ProgramGroup; output: OutputTail } | undefined;

  constructor(options: EngineServerOptions) {
    this.#options = options;
  }

  /** Whether the server runs and was started here; one that somebody else started has unknown drivers. */
  get isOwn(): boolean {
    return this.#server?.program.isRunning === true;
  }

  async isReady(): Promise<boolean> {
    const { port, signal } = this.#options;
    if (signal.aborted) return false;
    return (await readServerStatus(`http://127.0.0.1:${port}`, { timeoutMs: statusMs })).isReady;
  }

  /** Completes when the server takes requests. */
  async start(entry: string): Promise<void> {
    const { signal } = this.#options;
    if (await this.isReady()) return;
    if (signal.aborted) throw new AppiumSetupError('START_FAILED', 'START');
    // A second server beside a busy one would only find the port taken.
    const { output, program } = this.#server?.program.isRunning ? this.#server : this.#launch(entry);
    for (let round = 0; round < readinessRounds && program.isRunning && !signal.aborted; round += 1) {
      if (await this.isReady()) return;
      await wait(roundMs, undefined, { signal }).catch(() => {});
    }
    program.end();
    // The next attempt needs the port.
    await program.ended.catch(() => {});
    throw classifySetupFailure('START', output.text, 'START_FAILED');
  }

  #launch(entry: string) {
    const { port, readEnvironment, signal } = this.#options;
    const output = new OutputTail(64 * 1024);
    const address = ['--address', '127.0.0.1', '--port', `${port}`];
    // Without the session list nobody could find a session that an earlier run left behind.
    const options = ['--log-level', 'warn', '--allow-insecure', '*:session_discovery'];
    const program = new ProgramGroup('node', [...companionArguments, entry, ...address, ...options], {
      environment: readEnvironment(),
      signal,
      onOutput: output.add,
    });
    program.ended.catch((error) => output.add(String(error)));
    this.#server = { program, output };
    return this.#server;
  }
}
