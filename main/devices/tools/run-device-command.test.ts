/*
 * Runs the current Node binary with short scripts as the outside tool, so real processes show what
 * runToolText returns and which error code each way of failing gets.
 */
import { expect, test } from 'vitest';
import { type CommandLimits, runToolText } from './run-device-command.ts';

const run = (script: string, limits?: CommandLimits) => runToolText(process.execPath, ['-e', script], limits);
const hang = 'setInterval(() => {}, 1000)';

test('a tool answers with its standard output alone', async () => {
  expect(await run('console.error("noise"); process.stdout.write("휴대폰")')).toBe('휴대폰');
});

test('a failure tells whether the tool is missing, floods, hangs or refuses', async () => {
  const stop = new AbortController();
  // The process has started before the abort, so this covers cancelling a running tool and not the
  // check made up front.
  const stopped = run(hang, { signal: stop.signal });
  stop.abort();
  await expect(stopped).rejects.toMatchObject({ code: 'FAILED' });

  await expect(runToolText('/no/such/tool', [])).rejects.toMatchObject({ code: 'UNAVAILABLE' });
  // With its line break the output has 6 bytes, one more than allowed.
  await expect(run('console.log("12345")', { maxBytes: 5 })).rejects.toMatchObject({
    code: 'INVALID_OUTPUT',
  });
  await expect(run(hang, { timeoutMs: 1 })).rejects.toMatchObject({ code: 'TIMEOUT' });
  // The signal is the one a time-out sends, but Node did not send it, so `killed` stays false and
  // the code is not TIMEOUT.
  await expect(run('process.kill(process.pid, "SIGKILL")')).rejects.toMatchObject({ code: 'FAILED' });
  await expect(run('process.exit(3)')).rejects.toMatchObject({ message: 'Device command FAILED' });
});

// The large values are each one above the limit: 20 * 1024 * 1024 is 20,971,520.
test.each<CommandLimits>([
  { timeoutMs: 0 },
  { timeoutMs: 60_001 },
  { maxBytes: 0 },
  { maxBytes: 20_971_521 },
  { signal: AbortSignal.abort() },
])('nothing starts under %o', async (limits) => {
  // A program that could be looked for would be missing.
  await expect(runToolText('/no/such/tool', [], limits)).rejects.toMatchObject({ code: 'FAILED' });
});
