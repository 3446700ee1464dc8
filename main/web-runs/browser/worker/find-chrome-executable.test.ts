/*
 * Runs the search for the browser program against one link in a temporary folder, whose target
 * goes from missing to a plain file to an executable one.
 */
import { chmodSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import { findChromeExecutable } from './find-chrome-executable.ts';

test.skipIf(process.platform === 'win32')('the program is found behind links, and only as one', async () => {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  const program = join(folder.path, 'program');
  const link = join(folder.path, 'link');
  symlinkSync(program, link);
  const find = (executablePath: string) => findChromeExecutable({ executablePath });

  // The link leads nowhere yet, so resolving it already fails.
  await expect(find(link)).rejects.toThrow('BROWSER_UNAVAILABLE');
  writeFileSync(program, '');
  await expect(find(link)).rejects.toThrow('BROWSER_UNAVAILABLE');
  chmodSync(program, 0o755);
  expect(await find(link)).toBe(program);
  // A folder usually has the execute bit too, so the file check has to turn it away.
  await expect(find(folder.path)).rejects.toThrow('BROWSER_UNAVAILABLE');
});
