import {
  type AppiumSetupCode,
  AppiumSetupError,
  type AppiumSetupStage,
} from '../../../shared/contracts/devices/appium-setup.ts';
import { isTimeLimit, joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { OutputTail } from '../tools/output-tail.ts';
import { ProgramGroup } from '../tools/program-group.ts';
import type { ToolHost } from '../tools/sdk-folder.ts';
import { classifySetupFailure } from './classify-setup-failure.ts';
import { engineEnvironment } from './engine-environment.ts';
import type { EngineFiles } from './engine-files.ts';
import { npmCommand } from './npm-command.ts';
import { type CompanyNetwork, registryAccess } from './registry-access.ts';

/** The step that a command belongs to, and what its failure means when the output does not tell more. */
export type SetupStep = {
  stage: AppiumSetupStage;
  failure: AppiumSetupCode;
  timeoutMs?: number;
  /** Whether the command has npm fetch packages. */
  downloads?: boolean;
};

type SetupCommandsOptions = {
  files: EngineFiles;
  /** Asked before each command: an SDK may have been installed since the last one. */
  readHost: () => ToolHost;
  network: CompanyNetwork;
  signal: AbortSignal;
};

/** For what is asked before a download. */
const questionMs = 20_000;

/** Runs Node.js and npm to look at the engine and to install it. */
export class SetupCommands {
  readonly #options: SetupCommandsOptions;

  constructor(options: SetupCommandsOptions) {
    this.#options = options;
  }

  /** What the program wrote. */
  async run(program: 'node' | 'npm', args: readonly string[], step: SetupStep): Promise<string> {
    return this.#run(program, args, step, step.downloads ? await this.#registryAccess(step) : {});
  }

  #registryAccess({ stage, failure }: SetupStep): Promise<NodeJS.ProcessEnv> {
    const step = { stage, failure, timeoutMs: questionMs };
    const { files, network } = this.#options;
    return registryAccess(
      (program, args, more) => this.#run(program, args, step, more),
      files.certificates,
      network,
    );
  }

  async #run(
    program: 'node' | 'npm',
    args: readonly string[],
    { stage, failure, timeoutMs = 15 * 60_000 }: SetupStep,
    more: NodeJS.ProcessEnv,
  ): Promise<string> {
    const { files, readHost, signal } = this.#options;
    const host = readHost();
    const environment = engineEnvironment(files.driversHome, host);
    const command = program === 'npm' ? await npmCommand(args, { ...host, environment }) : { program, args };
    const limited = joinSignals(signal, timeLimit(timeoutMs));
    const output = new OutputTail(1024 * 1024);
    const errors = new OutputTail(64 * 1024);
    let exitCode: number | null;
    try {
      const running = new ProgramGroup(command.program, command.args, {
        environment: { ...environment, ...more },
        signal: limited,
        onOutput: output.add,
        onErrorOutput: errors.add,
      });
      running.input.end();
      exitCode = await running.ended;
    } catch (cause) {
      throw new AppiumSetupError(codeOfStart(cause, program) ?? failure, stage, { cause });
    }
    if (limited.aborted)
      throw new AppiumSetupError(isTimeLimit(limited.reason) ? 'SETUP_TIMEOUT' : failure, stage);
    if (exitCode === 0) return output.text;
    throw classifySetupFailure(stage, errors.text + output.text, failure);
  }
}

function codeOfStart(cause: unknown, program: 'node' | 'npm'): AppiumSetupCode | undefined {
  const { code } = cause as NodeJS.ErrnoException;
  if (code === 'ENOENT') return program === 'npm' ? 'NPM_REQUIRED' : 'NODE_REQUIRED';
  return code === 'EACCES' ? 'PERMISSION_DENIED' : undefined;
}
