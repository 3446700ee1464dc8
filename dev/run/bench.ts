import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { measureSlowness } from '../bench/empty-page.ts';
import type { Figure } from '../bench/figure.ts';
import { buildIfChanged } from '../build/build-if-changed.ts';
import { findChromium } from '../shell/chromium/find-chromium.ts';
import { needChromium } from './need-chromium.ts';

/** Prints every figure of `dev/bench` beside its limit, or those whose file name holds the given word. */
const [word = ''] = process.argv.slice(2);
needChromium();
// Users don't have the quicker browser of the tests. One that was named is taken for everything.
process.env.CHROMIUM_PATH = findChromium();
await buildIfChanged();

let areAllWithin = true;
for (const file of globSync('dev/bench/*.bench.ts')
  .filter((name) => name.includes(word))
  .sort()) {
  const { measure } = (await import(pathToFileURL(join(process.cwd(), file)).href)) as {
    measure(): Promise<Figure[]>;
  };
  const figures = await measure();
  // Measured beside each file, as a machine that does other things too is not equally fast all the time.
  const slowness = await measureSlowness();
  // Frames come at the screen's pace, however quick the machine is.
  const scales: Record<string, number> = { ms: slowness, 'ms/frame': Math.max(1, slowness) };
  for (const { name, value, unit, ...figure } of figures) {
    const limit = figure.limit * (scales[unit] ?? 1);
    const isWithin = value <= limit;
    areAllWithin &&= isWithin;
    const verdict = isWithin ? `limit ${limit.toFixed(1)}` : `OVER the limit of ${limit.toFixed(1)}`;
    console.log(`${name}: ${value.toFixed(2)} ${unit} (${verdict})`);
  }
}
process.exitCode = areAllWithin ? 0 : 1;
