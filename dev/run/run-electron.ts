import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join, resolve } from 'node:path';
import { SingleInstance } from '../shell/single-instance.ts';
import type { Reach } from './reach-service.ts';

const root = resolve(import.meta.dirname, '../..');
const signals = ['SIGINT', 'SIGTERM'] as const;
const restrictedNamespaces = '/proc/sys/kernel/apparmor_restrict_unprivileged_userns';

/** Runs the application on Electron and answers its exit code, or nothing where Electron could not even start. */
export async function runElectron(
  program: string,
  reach: Reach,
  profile: string,
): Promise<number | undefined> {
  // Beside one that runs already, an application rightly ends at once.
  const start = new SingleInstance(join(profile, 'electron-start'));
  const startedAt = performance.now();
  const application = startElectron(program, reach, profile);
  let isStopped = false;
  const stop = (signal: NodeJS.Signals) => {
    isStopped = true;
    // The terminal's own signal reaches Electron too.
    if (signal === 'SIGTERM') application.kill();
  };
  for (const signal of signals) process.on(signal, stop);
  const { code, reason } = await endOf(application);
  for (const signal of signals) process.off(signal, stop);

  // Nobody quits within a second, and a slow machine takes several to fail.
  const shortestRunMs = code === 0 ? 1000 : 10_000;
  const hasRun = performance.now() - startedAt >= shortestRunMs || isStopped || !start.isFirst;
  if (!hasRun) console.error(`Electron ended as soon as it was started: ${reason}`);
  return hasRun ? (code ?? 1) : undefined;
}

function startElectron(program: string, { environment, chromiumSwitches }: Reach, profile: string) {
  const userData = join(profile, 'electron');
  mkdirSync(userData, { recursive: true });
  // Some editors leave this to their terminals. It turns Electron into a plain Node.js.
  const { ELECTRON_RUN_AS_NODE: _, ...inherited } = process.env;
  const switches = [
    // Chromium heeds the service's certificate only beside this one.
    `--user-data-dir=${userData}`,
    ...(canSandbox() ? [] : ['--no-sandbox']),
    ...chromiumSwitches,
  ];
  return spawn(program, ['--require', writeTrust(profile), root, ...switches], {
    stdio: 'inherit',
    env: { ...inherited, VOSTREL_USER_DATA: userData, ...environment },
  });
}

function endOf(application: ChildProcess): Promise<{ code: number | null; reason: string }> {
  return new Promise((resolve) => {
    application.on('error', ({ message }) => resolve({ code: null, reason: message }));
    application.on('exit', (code, signal) => resolve({ code, reason: signal ?? `exit code ${code}` }));
  });
}

/** Chromium's sandbox refuses root, and needs a helper that belongs to root where namespaces are restricted. */
function canSandbox(): boolean {
  const isRestricted =
    existsSync(restrictedNamespaces) && readFileSync(restrictedNamespaces, 'utf8').trim() === '1';
  return process.platform !== 'linux' || (process.getuid?.() !== 0 && !isRestricted);
}

/** Electron loads plain JavaScript only. */
function writeTrust(folder: string): string {
  const file = join(folder, 'trust.mjs');
  writeFileSync(file, stripTypeScriptTypes(readFileSync(join(root, 'dev/service/trust.ts'), 'utf8')));
  return file;
}
