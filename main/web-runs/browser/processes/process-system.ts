import type { OwnedProcessIdentity } from '../owned-process-identity.ts';

export type ProcessTableEntry = {
  pid: number;
  parentId: number;
  /** Missing where the system has no process groups. */
  groupId: number | null;
  /** In the system's own words; "UNKNOWN" when it does not say. */
  startedAt: string;
};

/** What a system can tell about processes and do to them. Each answer is one run of a tool of the system. */
export type ProcessSystem = {
  platform: OwnedProcessIdentity['platform'];
  listProcesses(): Promise<ProcessTableEntry[]>;
  readCommandLine(pid: number): Promise<string>;
  /** The command lines of all processes, one after the other. */
  readAllCommandLines(): Promise<string>;
  /** Never fails: the table tells what is left. */
  killTree(root: ProcessTableEntry): Promise<void>;
  /** When the computer was started. */
  bootedAt(): number;
};
