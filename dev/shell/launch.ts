import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import type { Controls } from './controls.ts';
import type { ShellOptions } from './options.ts';
import type { ControlCall, ControlReply, UnhandledRejection } from './serve-controls.ts';

/** The controls as another process uses them. */
export type RemoteControls = {
  [Name in keyof Controls]: (
    ...values: Parameters<Controls[Name]>
  ) => Promise<Awaited<ReturnType<Controls[Name]>>>;
};

export type RunningShell = {
  controls: RemoteControls;
  /** Settles with the exit code once the process has ended. */
  ended: Promise<number | null>;
  kill(): void;
};

export type LaunchOptions = Partial<ShellOptions> &
  Pick<ShellOptions, 'main' | 'applicationFolder' | 'profile'> & {
    environment?: NodeJS.ProcessEnv;
  };

/** Spares each start the compiling of what has not changed. */
const compileCache = fileURLToPath(new URL('../../node_modules/.cache/compiled', import.meta.url));

/** Starts the application on the stand-in in a process of its own. */
export function launchShell({ environment, ...options }: LaunchOptions): RunningShell {
  const process = fork(new URL('run.ts', import.meta.url), [JSON.stringify(options)], {
    env: { NODE_COMPILE_CACHE: compileCache, ...globalThis.process.env, ...environment },
    execArgv: [],
    serialization: 'advanced',
  });
  const waiting = new Map<number, (reply: ControlReply) => void>();
  const ended = once(process, 'exit').then(([code]) => {
    for (const [id, settle] of waiting) settle({ id, error: 'The application has ended' });
    return code as number | null;
  });
  process.on('message', (reply: ControlReply | UnhandledRejection) => {
    if ('rejection' in reply) {
      // Left unhandled here too, it fails the test that runs the application.
      if (globalThis.process.env.VITEST) void Promise.reject(new Error(reply.rejection));
      return;
    }
    waiting.get(reply.id)?.(reply);
    waiting.delete(reply.id);
  });

  let lastId = 0;
  async function use(control: ControlCall['control'], values: unknown[]): Promise<unknown> {
    lastId += 1;
    const id = lastId;
    const reply = await new Promise<ControlReply>((resolve) => {
      waiting.set(id, resolve);
      process.send({ id, control, values } satisfies ControlCall, (error) => {
        if (error) resolve({ id, error: 'The application has ended' });
      });
    });
    if (reply.error !== undefined) throw new Error(reply.error);
    return reply.value;
  }

  const controls = new Proxy({} as RemoteControls, {
    get: (_target, name) =>
      name === 'then' ? undefined : (...values: unknown[]) => use(name as ControlCall['control'], values),
  });
  return { controls, ended, kill: () => process.kill('SIGKILL') };
}
