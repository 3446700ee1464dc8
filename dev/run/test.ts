import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { relative } from 'node:path';
import leaveNothing from '../test/leave-nothing.ts';
import { needChromium } from './need-chromium.ts';
import { runTogether } from './run-together.ts';
import { typeChecks } from './types.ts';

type TestFile = {
  name: string;
  status: 'passed' | 'failed';
  assertionResults: { fullName: string; status: string }[];
};

/**
 * Everything that must hold before a change is shared: types, lint and import rules, unit tests, journeys. Or only the
 * tests that vitest finds for the given words.
 */
leaveNothing();
const words = process.argv.slice(2);
const checks = words.length > 0 ? [] : [...typeChecks, ['biome', 'check', '--error-on-warnings']];
needChromium();
const failures = await runTogether(checks);
if (checks.length > 0)
  console.log(
    failures.length === 0 ? 'Types, lint and import rules hold' : 'Types, lint or import rules are broken',
  );

const resultFile = 'test-results/results.json';
rmSync(resultFile, { force: true });
const tests = spawnSync(
  process.execPath,
  [
    'node_modules/vitest/vitest.mjs',
    'run',
    ...words,
    '--reporter=default',
    '--reporter=json',
    `--outputFile=${resultFile}`,
  ],
  { stdio: 'inherit' },
);
const result = JSON.parse(readFileSync(resultFile, 'utf8'));
const failedTests = result.testResults.flatMap(namesOfFailed);
// A run can also fail outside its files.
if (failedTests.length === 0 && tests.status !== 0) failedTests.push('vitest run');
failures.push(...failedTests);

const passed: number = result.numPassedTests;
const skipped: number = result.numPendingTests + result.numTodoTests;
for (const failure of failures) console.log(`Failed: ${failure}`);
console.log(`${passed} passed, ${failures.length} failed${skipped ? `, ${skipped} skipped` : ''}`);
process.exitCode = failures.length === 0 && passed > 0 ? 0 : 1;

/** A file that does not load has failed without any test. */
function namesOfFailed({ name, status, assertionResults }: TestFile): string[] {
  const file = relative(process.cwd(), name);
  const failed = assertionResults.filter((test) => test.status === 'failed');
  if (failed.length === 0 && status === 'failed') return [file];
  return failed.map(({ fullName }) => `${file}: ${fullName}`);
}
