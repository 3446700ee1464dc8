import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Figure } from '../bench/figure.ts';
import { buildIfChanged } from '../build/build-if-changed.ts';
import { needChromium } from './need-chromium.ts';

/** Prints every figure of `dev/bench` beside its limit, or those whose file name holds the given word. */
const [word = ''] = process.argv.slice(2);
needChromium();
await buildIfChanged();

let areAllWithin = true;
for (const file of globSync('dev/bench/*.bench.ts')
  .filter((name) => name.includes(word))
  .sort()) {
  const { measure } = (await import(pathToFileURL(join(process.cwd(), file)).href)) as {
    measure(): Promise<Figure[]>;
  };
  for (const { name, value, limit, unit } of await measure()) {
    const isWithin = value <= limit;
    areAllWithin &&= isWithin;
    const verdict = isWithin ? `limit ${limit}` : `OVER the limit of ${limit}`;
    console.log(`${name}: ${value.toFixed(2)} ${unit} (${verdict})`);
  }
}
process.exitCode = areAllWithin ? 0 : 1;
