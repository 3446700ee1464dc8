/** A time limit in a test only ends a hang. A wait gives up first, as it can say what it waited for. */
export const waitLimitMs = 60_000;
export const testLimitMs = 3 * waitLimitMs;
