import { join } from 'node:path';
import { LocalWebBoundaryError } from '../../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { BrowserLaunchRequest } from '../browser-launch-request.ts';
import type { BrowserWorkerPlan } from '../browser-worker-plan.ts';
import { gateKeyVariable } from '../gate/gate-key-variable.ts';
import { flushFolder, writeNewFile, writeSealedFile } from '../sealed-files.ts';
import { verifyWorkerIntent } from '../worker-plan-files.ts';
import { findChromeExecutable } from './find-chrome-executable.ts';

/** One word for the shell, whatever stands in it. */
export function shellQuote(word: string): string {
  if (/[\0\n\r]/.test(word)) throw new LocalWebBoundaryError('INPUT_INVALID');
  return `'${word.replaceAll("'", `'"'"'`)}'`;
}

/**
 * Writes what is started in the browser's place. The gate runs first; only when it succeeds does the shell become the
 * browser, which keeps the process number that the gate recorded.
 */
export async function writeLaunchScript(
  plan: BrowserWorkerPlan,
  { browser }: BrowserLaunchRequest,
  gateScript: string,
): Promise<string> {
  if (!plan.execGate || process.platform === 'win32' || !plan.process)
    throw new LocalWebBoundaryError('INPUT_INVALID');
  const executablePath = await findChromeExecutable(browser);
  await writeExecConfig(plan, executablePath);

  const gate = [process.execPath, gateScript, plan.directory].map(shellQuote).join(' ');
  const lines = [
    '#!/bin/sh',
    `ELECTRON_RUN_AS_NODE=1 ${gate} || exit 73`,
    `unset ${gateKeyVariable}`,
    `exec ${shellQuote(executablePath)} "$@"`,
  ];
  const path = join(plan.directory, 'launch.sh');
  await writeNewFile(path, `${lines.join('\n')}\n`, 0o700);
  await flushFolder(plan.directory);
  return path;
}

async function writeExecConfig(plan: BrowserWorkerPlan, executablePath: string): Promise<void> {
  await verifyWorkerIntent(plan);
  const { receiptKey: _, ...withoutKey } = plan;
  await writeSealedFile(plan, 'exec-config.json', { schemaVersion: 1, plan: withoutKey, executablePath });
}
