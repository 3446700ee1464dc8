/*
 * Tests how process listings are read and how a tree is drawn from them. Parsing and tree building
 * work on plain values, while the Windows part runs its real code against small shell scripts that
 * answer under the names of the system's tools. Doubtful input has to throw, as a shortened table
 * would make running processes look ended.
 */
import { chmodSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openTemporaryFolder } from '../../../core/storage/temporary-folder.fixture.ts';
import type { ProcessTableEntry } from './process-system.ts';
import { collectProcessTree } from './process-tree.ts';
import { parseProcessTable } from './unix-processes.ts';
import { windowsProcesses } from './windows-processes.ts';

test('one line that reads otherwise than expected spoils the whole table', () => {
  // The padded columns and day come out with single spaces, and the blank line at the end is no
  // fault.
  const line = '  1501   1 1501 Wed Dec  9 20:03:12 2026\n';
  expect(parseProcessTable(`${line}\n`)).toEqual([
    { pid: 1501, parentId: 1, groupId: 1501, startedAt: 'Wed Dec 9 20:03:12 2026' },
  ]);
  // A time without its date, a missing column and an error message each follow a good line, which
  // must not be returned alone.
  for (const other of ['1502 1 1502 20:03', '1502 1 Wed Dec  9 20:03:12 2026', 'ps: no such option'])
    expect(() => parseProcessTable(line + other)).toThrow('CLEANUP_UNCONFIRMED');
});

/**
 * The digit fills the last place of the seconds, so at(4) is one second older than the default
 * at(5).
 */
const at = (second: number) => `2026-12-09T20:03:0${second}.1234567Z`;
const entry = (pid: number, parentId: number, groupId: number | null, startedAt = at(5)) =>
  ({ pid, parentId, groupId, startedAt }) satisfies ProcessTableEntry;

// With groups, members are found by parent or by group, and keep the table's order. Without groups
// age decides: 9 started at second 4, before its supposed parent 7 at second 5, so it is left out,
// and 10 with it, as its parent never joined.
test.each<[string, ProcessTableEntry[], number[] | 'unconfirmed']>([
  ['children of children, listed first', [entry(9, 8, 7), entry(8, 7, 7), entry(7, 1, 7)], [9, 8, 7]],
  [
    'a child that outlived its parent, by its group',
    [entry(7, 1, 7), entry(9, 1, 7), entry(6, 1, 6)],
    [7, 9],
  ],
  ['a child with a group of its own', [entry(7, 1, 7), entry(9, 7, 9)], [7, 9]],
  ['a root that leads no group', [entry(7, 1, 1)], 'unconfirmed'],
  ['without groups, by parents', [entry(7, 1, null), entry(9, 7, null), entry(6, 1, null)], [7, 9]],
  [
    'no child of an earlier process with its number',
    [entry(7, 1, null), entry(9, 7, null, at(4)), entry(10, 9, null)],
    [7],
  ],
  ['a child of unknown age', [entry(7, 1, null), entry(9, 7, null, 'UNKNOWN')], 'unconfirmed'],
])('a tree holds %s', (_what, table, expected) => {
  const root = table.find(({ pid }) => pid === 7) as ProcessTableEntry;
  const collect = () => collectProcessTree(table, root).map(({ pid }) => pid);
  if (expected === 'unconfirmed') expect(collect).toThrow('CLEANUP_UNCONFIRMED');
  else expect(collect()).toEqual(expected);
});

test.skipIf(process.platform === 'win32')('Windows answers through its own tools', async () => {
  const { folder, [Symbol.dispose]: remove } = openTemporaryFolder();
  onTestFinished(remove);
  // The folder goes first in the search path, so the scripts are found before any real tool, while
  // the shell commands they need stay within reach.
  vi.stubEnv('PATH', `${folder.path}:${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const script = (name: string, text: string) => {
    writeFileSync(join(folder.path, name), `#!/bin/sh\n${text}\n`);
    chmodSync(join(folder.path, name), 0o755);
  };
  const row = { ProcessId: 7, ParentProcessId: 1, StartedAt: at(1), Name: 'chrome.exe' };
  // The first fitting pattern wins, so the order matters. A query for process 7 that does not
  // replace characters outside printable ASCII falls to the raw bytes and misses the expected
  // text. Process 8 gets null, which must read as an empty command line.
  script(
    'powershell.exe',
    `case "$5" in
      *Select-Object*) printf '\\357\\273\\277%s' '${JSON.stringify([row])}';;
      *'ProcessId = 7'*"-creplace '[^ -~]','?'"*) echo '"chrome.exe --data=??"';;
      *'ProcessId = 7'*) printf '"chrome.exe --data=\\224\\134\\223\\157"';;
      *Filter*) echo null;;
      *"-creplace '[^ -~]','?'"*) echo '["one",null,"two"]';;
    esac`,
  );
  // The arguments are kept for the check below, and the failing exit code shows that killTree does
  // not reject.
  script('taskkill.exe', `echo "$*" > '${folder.path}/killed'; exit 128`);

  expect(await windowsProcesses.listProcesses()).toEqual([entry(7, 1, null, at(1))]);
  expect(await windowsProcesses.readCommandLine(7)).toBe('chrome.exe --data=??');
  expect(await windowsProcesses.readCommandLine(8)).toBe('');
  // The null between the two becomes an empty line.
  expect(await windowsProcesses.readAllCommandLines()).toBe('one\n\ntwo');
  await windowsProcesses.killTree(entry(7, 1, null));
  expect(readFileSync(join(folder.path, 'killed'), 'utf8')).toBe('/PID 7 /T /F\n');

  // An entry without its fields must be refused, not skipped.
  script('powershell.exe', 'echo "[{}]"');
  await expect(windowsProcesses.listProcesses()).rejects.toThrow('CLEANUP_UNCONFIRMED');
});
