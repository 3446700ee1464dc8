import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { needChromium } from './need-chromium.ts';
import { runTogether } from './run-together.ts';
import { typeChecks } from './types.ts';

/** Everything that must hold before a change is shared: types, lint and import rules, unit tests, journeys. */
needChromium();
const failedChecks = await runTogether([...typeChecks, ['biome', 'check', '--error-on-warnings']]);
console.log(
  failedChecks === 0 ? 'Types, lint and import rules hold' : 'Types, lint or import rules are broken',
);

const resultFile = 'test-results/results.json';
rmSync(resultFile, { force: true });
const tests = spawnSync(
  process.execPath,
  [
    'node_modules/vitest/vitest.mjs',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile=${resultFile}`,
  ],
  { stdio: 'inherit' },
);
const result = JSON.parse(readFileSync(resultFile, 'utf8'));
const passed: number = result.numPassedTests;
const skipped: number = result.numPendingTests + result.numTodoTests;
// A run can also fail outside its tests, as in a file that does not load.
const failedTests = Math.max(result.numFailedTests, tests.status === 0 ? 0 : 1);
const failed = failedChecks + failedTests;
console.log(`${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`);
process.exitCode = failed === 0 && passed > 0 ? 0 : 1;
