import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';

export type TcpSocket = { localPort: number; remotePort: number; isListening: boolean; userId: number };

const tables = ['/proc/net/tcp', '/proc/net/tcp6'];
const listening = '0A';

/** All TCP sockets of this computer with the users whose programs hold them. Only Linux tells so; others tell none. */
export function readTcpSockets(): TcpSocket[] {
  return tables.flatMap((table) => {
    try {
      return parseTcpTable(readFileSync(table, 'utf8'));
    } catch {
      // A computer may have only one of the two protocols.
      return [];
    }
  });
}

export function parseTcpTable(text: string): TcpSocket[] {
  return text
    .trim()
    .split('\n')
    .slice(1)
    .flatMap((line) => {
      const [, local = '', remote = '', state, , , , userId, , inode] = line.trim().split(/\s+/);
      // One that no program holds any more is said to belong to root.
      if (inode === '0') return [];
      return {
        localPort: portOf(local),
        remotePort: portOf(remote),
        isListening: state === listening,
        userId: Number(userId),
      };
    });
}

const portOf = (address: string) => Number.parseInt(address.slice(address.lastIndexOf(':') + 1), 16);

/**
 * Whether a program of this user, or of root, is at the other end of a connection within this computer. Where nobody
 * can tell, it counts as one.
 */
export function isOwnConnection(
  { localPort, remotePort }: Pick<Socket, 'localPort' | 'remotePort'>,
  sockets = readTcpSockets(),
  ownId = process.getuid?.(),
): boolean {
  if (sockets.length === 0) return true;
  const peer = sockets.find((socket) => socket.localPort === remotePort && socket.remotePort === localPort);
  return peer !== undefined && (peer.userId === ownId || peer.userId === 0);
}
