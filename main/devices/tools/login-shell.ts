import { userInfo } from 'node:os';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { ProgramGroup } from './program-group.ts';

/** Nothing else: a `DEBUG` in somebody's profile would refuse every web test. */
const adopted = ['PATH', 'ANDROID_HOME', 'ANDROID_SDK_ROOT', 'JAVA_HOME'] as const;
const mark = '_vostrel_environment_';

type LoginShellOptions = { environment?: NodeJS.ProcessEnv; platform?: NodeJS.Platform; timeoutMs?: number };

/**
 * Takes over where the user's login shell finds adb, Node.js and Java. A program that is opened from the Dock or from a
 * launcher gets the system's own folders alone. What the shell does not answer in time stays as it is.
 */
export async function adoptLoginShell({
  environment = process.env,
  platform = process.platform,
  timeoutMs = 10_000,
}: LoginShellOptions = {}): Promise<void> {
  // A terminal has given the application all of it.
  if (platform === 'win32' || environment.TERM) return;
  const told = await askLoginShell(environment, timeoutMs).catch(() => '');
  for (const name of adopted) {
    const [, value] = new RegExp(`^${name}=(.+)$`, 'm').exec(told) ?? [];
    if (value) environment[name] = value;
  }
}

/** Interactive, as many set their folders in a file that only such a shell reads. */
async function askLoginShell(environment: NodeJS.ProcessEnv, timeoutMs: number): Promise<string> {
  const shell = environment.SHELL || userInfo().shell || '/bin/sh';
  const answer = Promise.withResolvers<string>();
  let output = '';
  const program = new ProgramGroup(shell, ['-ilc', `echo ${mark}; /usr/bin/env; echo ${mark}`], {
    environment,
    signal: timeLimit(timeoutMs),
    graceMs: 1000,
    onOutput: (text) => {
      output += text;
      // What a profile leaves running may hold the output open for ever.
      const [, told, isWhole] = output.split(mark);
      if (isWhole !== undefined) answer.resolve(told ?? '');
    },
    onErrorOutput: () => {},
  });
  program.input.end();
  program.ended.then(() => answer.resolve(''), answer.reject);
  return answer.promise;
}
