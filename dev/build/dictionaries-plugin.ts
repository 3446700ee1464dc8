/*
 * A Vite plugin that merges all JSON catalogs of a folder into one module per language: resolveId
 * claims the name, and load gathers the texts when the module is needed.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const catalogsFolder = join(import.meta.dirname, '../../shared/catalogs');
const prefix = 'virtual:dictionary/';

/** Serves `virtual:dictionary/<language>`: one language's texts alone, so that a page loads no other. */
export function dictionaries(): Plugin {
  return {
    name: 'vostrel-dictionaries',
    // The null character marks the module as virtual, so that other plugins do not look for it as
    // a file.
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    async load(id) {
      if (!id.startsWith(`\0${prefix}`)) return undefined;
      // One more than the prefix, for the null character.
      const language = id.slice(prefix.length + 1);
      const texts: Record<string, string> = {};
      for (const file of (await readdir(catalogsFolder)).filter((name) => name.endsWith('.json'))) {
        const path = join(catalogsFolder, file);
        // A changed catalog thus makes the module load again.
        this.addWatchFile(path);
        const catalog: Record<string, Record<string, string>> = JSON.parse(await readFile(path, 'utf8'));
        // A key found in several catalogs keeps the text read last; a missing translation becomes
        // an empty text.
        for (const [key, text] of Object.entries(catalog)) texts[key] = text[language] ?? '';
      }
      // The inner stringify makes the JSON, the outer one a string literal of it.
      return {
        code: `export default JSON.parse(${JSON.stringify(JSON.stringify(texts))});`,
        moduleType: 'js',
      };
    },
  };
}
