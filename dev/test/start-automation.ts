import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline/promises';

const program = join(import.meta.dirname, '../devices/automation-server/server.ts');

/**
 * An automation server in a process of its own, for phones behind the adb of an Android SDK: as the application starts
 * it, or as somebody does who has never heard of its options.
 */
export async function startAutomation(
  androidSdk: string,
  startedBy: 'application' | 'somebody' = 'application',
  port = '0',
) {
  const options = startedBy === 'application' ? ['--allow-insecure', '*:session_discovery'] : [];
  const server = spawn(process.execPath, [program, '--port', port, ...options], {
    env: { ...process.env, ANDROID_SDK_ROOT: androidSdk },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = once(server, 'exit');
  const [line] = await once(createInterface(server.stdout), 'line');
  return {
    origin: `http://127.0.0.1:${/\d+/.exec(line)?.[0]}`,
    stop: async () => {
      server.kill();
      await ended;
    },
  };
}
