import { uptime } from 'node:os';
import { assertConfirmed } from './cleanup-unconfirmed.ts';
import type { ProcessSystem, ProcessTableEntry } from './process-system.ts';
import { answerBytes, runSystemTool, tableBytes } from './run-system-tool.ts';

/** One language and one time zone: a recorded start time must read the same after the computer's own have changed. */
const environment = { PATH: '/usr/bin:/bin', LC_ALL: 'C', LANG: 'C', TZ: 'UTC' };

const ps = (args: string[], maxBytes: number) => runSystemTool('/bin/ps', args, { environment, maxBytes });

const row = /^\s*(\d+)\s+(\d+)\s+(\d+)\s+([^\s\d]+\s+[^\s\d]+\s+\d{1,2}\s+\d{2}:\d{2}:\d{2}\s+\d{4})\s*$/;

/** Fails as a whole when one line reads otherwise than expected: a process overlooked would pass for gone. */
export function parseProcessTable(output: string): ProcessTableEntry[] {
  return output
    .split('\n')
    .filter((line) => line.trim() !== '')
    .map((line) => {
      const [, pid, parentId, groupId, startedAt] = row.exec(line) ?? [];
      assertConfirmed(startedAt !== undefined);
      return {
        pid: Number(pid),
        parentId: Number(parentId),
        groupId: Number(groupId),
        startedAt: startedAt.replace(/\s+/g, ' '),
      };
    });
}

export const unixProcesses = (platform: 'darwin' | 'linux'): ProcessSystem => ({
  platform,
  listProcesses: async () => parseProcessTable(await ps(['-axo', 'pid=,ppid=,pgid=,lstart='], tableBytes)),
  readCommandLine: (pid) => ps(['-p', `${pid}`, '-o', 'args='], answerBytes),
  readAllCommandLines: () => ps(['-axww', '-o', 'args='], tableBytes),
  async killTree({ pid }) {
    try {
      process.kill(-pid, 'SIGKILL');
    } catch {
      // The whole group may have ended meanwhile; the table tells.
    }
  },
  bootedAt: () => Date.now() - uptime() * 1000,
});
