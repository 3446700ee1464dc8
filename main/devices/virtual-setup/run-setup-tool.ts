import { joinSignals, timeLimit } from '../../core/cancellation/cancellation.ts';
import { OutputTail } from '../tools/output-tail.ts';
import { ProgramGroup } from '../tools/program-group.ts';
import { LicensePrompt } from './license-prompt.ts';

type SetupToolOptions = {
  environment?: NodeJS.ProcessEnv;
  input?: string;
  signal: AbortSignal;
  /** Asks the user; fails unless he accepts. */
  consent: ((license: string) => Promise<void>) | undefined;
  /** Percent. */
  onProgress: (progress: number) => void;
};

const toolMs = 2 * 60 * 60_000;

/** Runs a tool that installs for minutes, and hands the licences that it asks about to the user. */
export async function runSetupTool(
  program: string,
  args: readonly string[],
  { consent, environment, input, onProgress, signal }: SetupToolOptions,
): Promise<string> {
  const refused = new AbortController();
  const stop = joinSignals(signal, timeLimit(toolMs), refused.signal);
  const output = new OutputTail(2 * 1024 * 1024);
  const prompt = new LicensePrompt();
  let isAsking = false;

  async function answer(license: string): Promise<void> {
    isAsking = true;
    try {
      if (!prompt.isReview(license)) await consent?.(license);
      if (!stop.aborted) tool.input.write('y\n');
    } catch (refusal) {
      refused.abort(refusal);
    } finally {
      isAsking = false;
    }
  }

  function follow(text: string): void {
    const progress = text.match(/\d+(\.\d+)?(?=%)/g)?.at(-1);
    if (progress) onProgress(Math.min(Number(progress), 100));
    if (!consent) return;
    prompt.add(text);
    const license = isAsking ? undefined : prompt.take();
    if (license !== undefined) void answer(license);
  }

  const tool = new ProgramGroup(program, args, {
    environment: { ...process.env, ...environment },
    signal: stop,
    onOutput(text) {
      output.add(text);
      follow(text);
    },
    // Warnings would spoil an answer in JSON.
    onErrorOutput: follow,
  });
  if (input !== undefined || !consent) tool.input.end(input);

  const exitCode = await tool.ended;
  // The reason tells a refused licence from a cancelled installation and from one that took too long.
  stop.throwIfAborted();
  if (exitCode !== 0) throw new Error(`${program} ended with ${exitCode}`);
  return output.text;
}
