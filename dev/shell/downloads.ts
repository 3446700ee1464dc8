import { EventEmitter } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join, parse } from 'node:path';
import { options } from './options.ts';
import { profileLayout } from './profile-layout.ts';

type Download = { address: string; file?: string; error?: string };

export const downloads: Download[] = [];

/** Tells of each download as it begins, with an item that tells of its end. */
export const downloadEvents = new EventEmitter();

/** Whether the person cancels when asked where to save a file. */
export const saveDialog = { isCancelled: false };

export const downloadsFolder =
  options.presence === 'window' ? join(homedir(), 'Downloads') : profileLayout(options.profile).downloads;

/** Saves what an address answers, under the name that the answer gives it. */
export async function download(address: string): Promise<void> {
  const entry: Download = { address };
  const item = new EventEmitter();
  downloadEvents.emit('will-download', {}, item);
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`${address} answered ${response.status}`);
    if (saveDialog.isCancelled) throw new Error('Cancelled');
    await mkdir(downloadsFolder, { recursive: true });
    entry.file = await saveBesideOthers(fileName(response), await response.bytes());
    if (options.presence !== 'test') console.log(`Saved ${entry.file}`);
  } catch (error) {
    entry.error = String(error);
    if (options.presence !== 'test') console.error(`Download failed: ${error}`);
  }
  downloads.push(entry);
  item.emit('done', {}, entry.error ? 'cancelled' : 'completed');
}

/** The answer chooses the name, so it must never replace a file that a person has there. */
async function saveBesideOthers(fullName: string, bytes: Uint8Array): Promise<string> {
  const { name, ext } = parse(fullName);
  for (let copy = 0; ; copy += 1) {
    const file = join(downloadsFolder, copy === 0 ? fullName : `${name} (${copy})${ext}`);
    try {
      await writeFile(file, bytes, { flag: 'wx' });
      return file;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

function fileName(response: Response): string {
  const disposition = response.headers.get('content-disposition') ?? '';
  const [, encoded] = /filename\*=UTF-8''([^;]+)/i.exec(disposition) ?? [];
  const [, plain] = /filename="?([^";]+)/i.exec(disposition) ?? [];
  const name = encoded ? decodeURIComponent(encoded) : (plain ?? new URL(response.url).pathname);
  return basename(name) || 'download';
}
