/*
 * Adds up the compressed sizes of the files that the build's manifest lists for the entry page,
 * one dictionary and all they import. It reads the built renderer from disk, so a build has to
 * come first.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Figure } from './figure.ts';

const folder = join(import.meta.dirname, '../../dist/renderer');

type Manifest = Record<string, { file: string; imports?: string[] }>;

/** What must be loaded before the first screen can show: the page's own script and one dictionary. */
export async function measure(): Promise<Figure[]> {
  const manifest: Manifest = JSON.parse(readFileSync(join(folder, '.vite/manifest.json'), 'utf8'));
  const needed = new Set(['index.html', '../virtual:dictionary/en']);
  // A Set also visits what is added while it is walked, so imports of imports are followed, and a
  // file that two others import counts once.
  for (const name of needed) for (const other of manifest[name]?.imports ?? []) needed.add(other);
  const files = [...needed].map((name) => readFileSync(join(folder, manifest[name]?.file ?? '')));
  const size = files.reduce((sum, file) => sum + gzipSync(file).length, 0);
  return [{ name: 'Script of the first page, compressed', value: size / 1000, limit: 400, unit: 'kB' }];
}
