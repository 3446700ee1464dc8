/**
 * A time limit in a test only ends a hang. A wait gives up first, as it can say what it waited for. On a machine with
 * ten times more to do than it can, the longest journey takes three minutes.
 */
export const waitLimitMs = 120_000;
export const testLimitMs = 5 * waitLimitMs;
