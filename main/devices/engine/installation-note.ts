import { existsSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import { changeHeldFile } from '../../core/storage/held-file.ts';
import { classifySetupFailure } from './classify-setup-failure.ts';
import type { SetupStep } from './setup-commands.ts';

/**
 * Empties `folder` and installs into it. An npm that is killed half-way leaves packages that lack files, and npm never
 * repairs what is there. So a note marks the folder until the installation has succeeded.
 */
export async function installAnew(
  root: string,
  folder: string,
  { stage, failure }: SetupStep,
  install: () => Promise<unknown>,
): Promise<void> {
  const note = noteOf(root, folder);
  try {
    await mkdir(root, { recursive: true });
    await writeFile(note, '');
    await changeHeldFile(() => rm(folder, { recursive: true, force: true }));
    await install();
    await changeHeldFile(() => rm(note));
  } catch (error) {
    if (error instanceof AppiumSetupError) throw error;
    throw classifySetupFailure(stage, String(error), failure);
  }
}

export function wasInterrupted(root: string, folder: string): boolean {
  return existsSync(noteOf(root, folder));
}

function noteOf(root: string, folder: string): string {
  return join(root, `unfinished-${basename(folder)}`);
}
