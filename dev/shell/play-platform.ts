import childProcess from 'node:child_process';
import { syncBuiltinESMExports } from 'node:module';

/** Has the application believe to run on another system, with the helpers that it starts on its own program. */
export function playPlatform(platform: NodeJS.Platform): void {
  if (platform === process.platform) return;
  const script = `Object.defineProperty(process, 'platform', { value: '${platform}' })`;
  Object.defineProperty(process, 'platform', { value: platform });
  childProcess.spawn = new Proxy(childProcess.spawn, {
    apply(target, self, [program, args, ...rest]) {
      const preload = program === process.execPath ? ['--import', `data:text/javascript,${script}`] : [];
      return Reflect.apply(target, self, [program, [...preload, ...args], ...rest]);
    },
  });
  syncBuiltinESMExports();
}
