import { expect, test } from 'vitest';
import { isOwnConnection, parseTcpTable } from './tcp-sockets.ts';

const table = `  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode
   0: 0100007F:1273 00000000:0000 0A 00000000:00000000 00:00000000 00000000  1000        0 28251 1 0000 100 0 0 10 0
   1: 0100007F:C350 0100007F:1273 01 00000000:00000000 00:00000000 00000000  1000        0 30001 1 0000 20 4 30 10 -1
   2: 0100007F:C351 0100007F:1273 01 00000000:00000000 00:00000000 00000000  1001        0 30002 1 0000 20 4 30 10 -1
   3: 0100007F:C352 0100007F:1273 05 00000000:00000000 00:00000000 00000000     0        0 0 1 0000 20 4 30 10 -1
`;

test.each([
  ['the same user', 0xc350, true],
  ['another user', 0xc351, false],
  ['a program that has gone', 0xc352, false],
  ['nobody', 0xc353, false],
])('a connection of %s', (_who, remotePort, isOwn) => {
  expect(isOwnConnection({ localPort: 4723, remotePort }, parseTcpTable(table), 1000)).toBe(isOwn);
});

test('other systems than Linux tell nobody apart', () => {
  expect(isOwnConnection({ localPort: 1, remotePort: 2 }, [], 1000)).toBe(true);
});
