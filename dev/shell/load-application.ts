import { registerHooks } from 'node:module';
import { pathToFileURL } from 'node:url';
import { inspect } from 'node:util';
import { app } from './app.ts';
import { readDesktop } from './desktop.ts';
import './electron-node.ts';
import { options } from './options.ts';
import { playPlatform } from './play-platform.ts';
import { serveControls, type UnhandledRejection } from './serve-controls.ts';
import type { SingleInstance } from './single-instance.ts';

/** What the application finds where it asks for its desktop shell. */
const standIns: Record<string, string> = {
  electron: import.meta.resolve('./electron.ts'),
  'electron-updater': import.meta.resolve('./auto-updater.ts'),
};

/** Loads the application's main program and tells it when its shell is ready, as the real one does. */
export async function loadApplication(instance: SingleInstance): Promise<void> {
  registerHooks({
    resolve: (name, context, next) => {
      const url = standIns[name];
      return url === undefined
        ? next(name, context)
        : { url, format: 'module-typescript', shortCircuit: true };
    },
  });
  Object.assign(process, { resourcesPath: options.resourcesFolder });
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      // An application's own handler takes the place of the shell's.
      if (process.listenerCount(signal) === 1) app.quit();
    });
  }
  // The real shell only warns, and goes on.
  process.on('unhandledRejection', (reason) => {
    console.warn('UnhandledPromiseRejectionWarning:', reason);
    process.send?.({ rejection: inspect(reason) } satisfies UnhandledRejection);
  });
  app.instance = instance;
  serveControls();
  playPlatform(options.platform);
  try {
    for (const module of [...options.modules, pathToFileURL(options.main).href]) await import(module);
  } catch (error) {
    // The shell gets ready all the same; a main program that does not take care of this would be lost unseen.
    if (!process.emit('uncaughtException', error as Error)) throw error;
  }
  await readDesktop();
  app.becomeReady();
}
