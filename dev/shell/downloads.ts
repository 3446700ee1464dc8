import { mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { options } from './options.ts';
import { profileLayout } from './profile-layout.ts';

type Download = { address: string; file?: string; error?: string };

export const downloads: Download[] = [];

export const downloadsFolder =
  options.presence === 'window' ? join(homedir(), 'Downloads') : profileLayout(options.profile).downloads;

/** Saves what an address answers, under the name that the answer gives it. */
export async function download(address: string): Promise<void> {
  const entry: Download = { address };
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`${address} answered ${response.status}`);
    const file = join(downloadsFolder, fileName(response));
    await mkdir(downloadsFolder, { recursive: true });
    await writeFile(file, await response.bytes());
    entry.file = file;
    if (options.presence !== 'test') console.log(`Saved ${file}`);
  } catch (error) {
    entry.error = String(error);
    if (options.presence !== 'test') console.error(`Download failed: ${error}`);
  }
  downloads.push(entry);
}

function fileName(response: Response): string {
  const disposition = response.headers.get('content-disposition') ?? '';
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(disposition) ?? [];
  const [, plain] = /filename="?([^";]+)/i.exec(disposition) ?? [];
  const name = encoded ? decodeURIComponent(encoded) : (plain ?? new URL(response.url).pathname);
  return basename(name) || 'download';
}
