import { expect, test } from 'vitest';
import { ExportDownload } from './export-download.ts';

const path = '/api/projects/p1/export?format=xlsx';
const url = 'https://files.example/p1.xlsx?signature=a%20b';
const reply = (address: unknown, status = 200) => ({
  status,
  data: { code: status, data: { url: address } },
  headers: {},
});

test('knows the address of the last export alone', () => {
  const download = new ExportDownload();
  download.noteReply({ path }, reply('https://files.example/older.zip'));
  download.noteReply({ path }, reply(url));
  download.noteReply({ path: '/api/projects/p1' }, reply('https://elsewhere.example/'));
  expect(download.isAt(url)).toBe(true);
  for (const other of ['https://files.example/older.zip', 'https://elsewhere.example/', `${url}&more`]) {
    expect(download.isAt(other)).toBe(false);
  }
});

test.each([
  ['an export that failed', { path }, reply(url, 403)],
  ['a request that changes something', { path, method: 'POST' as const }, reply(url)],
  ['a reply without an address', { path }, { status: 200, data: null, headers: {} }],
])('takes no address from %s', (_case, request, answer) => {
  const download = new ExportDownload();
  download.noteReply(request, answer);
  expect(download.isAt(url)).toBe(false);
});

test('never fetches what is no web address', () => {
  const download = new ExportDownload();
  download.noteReply({ path }, reply('file:///etc/passwd'));
  expect(download.isAt('file:///etc/passwd')).toBe(false);
});
