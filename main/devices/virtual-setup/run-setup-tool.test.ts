/*
 * Checks with a real process that runSetupTool keeps error output out of its answer but still
 * reads progress from it: 45 counts, while 4711 has no percent sign.
 */
import { expect, test, vi } from 'vitest';
import { runSetupTool } from './run-setup-tool.ts';

test('an answer holds no warning, but the progress beside it counts', async () => {
  const onProgress = vi.fn();
  const script = `console.error('simctl[4711]: CoreSimulator is out of date. 45%'); console.log('{}')`;
  const signal = new AbortController().signal;
  const answer = await runSetupTool(process.execPath, ['-e', script], {
    signal,
    consent: undefined,
    onProgress,
  });
  expect(JSON.parse(answer)).toEqual({});
  expect(onProgress).toHaveBeenCalledWith(45);
});
