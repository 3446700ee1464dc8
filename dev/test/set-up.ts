import { vi } from 'vitest';
import { testLimitMs, waitLimitMs } from './time-limits.ts';

/* Has every test and every wait keep to the same time limits. */
vi.setConfig({
  expect: { poll: { timeout: waitLimitMs } },
  testTimeout: testLimitMs,
  hookTimeout: testLimitMs,
});
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: waitLimitMs, ...options });
