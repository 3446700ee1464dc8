import type { TestProject } from 'vitest/node';

/** Runs once, before the tests. */
export function setup({ vitest }: TestProject): void {
  process.env.VOSTREL_TEST_FILES = `${vitest.state.getPaths().length}`;
}

/** Somebody sits before a few files and wants to be told what is missing. */
const areFew = Number(process.env.VOSTREL_TEST_FILES) <= 3;

/**
 * A time limit in a test only ends a hang. A wait gives up first, as it can say what it waited for. When all tests run
 * on a machine with ten times more to do than it can, the longest journey takes three minutes.
 */
export const waitLimitMs = areFew ? 25_000 : 120_000;
export const testLimitMs = areFew ? 300_000 : 600_000;
