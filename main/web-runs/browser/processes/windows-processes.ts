/*
 * Answers what runs on a Windows computer by asking PowerShell and reading its JSON, and ends
 * process trees with `taskkill`. Each PowerShell question goes through `query`, which checks the
 * answer's shape, so an unreadable answer is an error and never passes for an empty list. A failed
 * kill is kept quiet, so callers learn the outcome only by listing the processes again.
 */
import { uptime } from 'node:os';
import { z } from 'zod';
import { pickEnvironment } from '../pick-environment.ts';
import { cleanupUnconfirmed } from './cleanup-unconfirmed.ts';
import type { ProcessSystem, ProcessTableEntry } from './process-system.ts';
import { answerBytes, runSystemTool, tableBytes } from './run-system-tool.ts';

const ProcessRow = z.object({
  ProcessId: z.int().min(0),
  ParentProcessId: z.int().min(0),
  StartedAt: z.string(),
});

/**
 * Start times are written in UTC, so they read the same after a change of time zone. A process
 * without one gets the text 'UNKNOWN', as a `null` would fail `ProcessRow` and with it the whole
 * table.
 */
const tableQuery =
  "@(Get-CimInstance Win32_Process | Select-Object ProcessId,ParentProcessId,@{Name='StartedAt';Expression={if ($_.CreationDate) {$_.CreationDate.ToUniversalTime().ToString('o')} else {'UNKNOWN'}}}) | ConvertTo-Json -Compress";

/**
 * PowerShell writes in the system's own encoding. In Japanese and Chinese ones some characters hold the byte of a
 * backslash, which breaks the JSON around them. The marks that are looked for are plain ASCII.
 */
const asAscii = "-creplace '[^ -~]','?'";

const environment = () =>
  pickEnvironment(['PATH', 'Path', 'SYSTEMROOT', 'SystemRoot', 'WINDIR', 'TEMP', 'TMP']);

async function query<Answer>(text: string, Answer: z.ZodType<Answer>, maxBytes: number): Promise<Answer> {
  const args = ['-NoLogo', '-NoProfile', '-NonInteractive', '-Command', text];
  const output = await runSystemTool('powershell.exe', args, { environment: environment(), maxBytes });
  return parseAnswer(output, Answer);
}

function parseAnswer<Answer>(output: string, Answer: z.ZodType<Answer>): Answer {
  try {
    // `JSON.parse` refuses a leading byte order mark.
    return Answer.parse(JSON.parse(output.replace(/^\uFEFF/, '')));
  } catch (error) {
    throw cleanupUnconfirmed(error);
  }
}

function toTableEntry(row: z.infer<typeof ProcessRow>): ProcessTableEntry {
  // Windows has no Unix process groups; `killTree` follows parentage through `/T` instead.
  return { pid: row.ProcessId, parentId: row.ParentProcessId, groupId: null, startedAt: row.StartedAt };
}

export const windowsProcesses: ProcessSystem = {
  platform: 'win32',
  listProcesses: async () => (await query(tableQuery, z.array(ProcessRow), tableBytes)).map(toTableEntry),
  async readCommandLine(pid) {
    const text = `(Get-CimInstance Win32_Process -Filter "ProcessId = ${pid}").CommandLine ${asAscii} | ConvertTo-Json -Compress`;
    return (await query(text, z.string().nullable(), answerBytes)) ?? '';
  },
  async readAllCommandLines() {
    const text = `@((Get-CimInstance Win32_Process).CommandLine ${asAscii}) | ConvertTo-Json -Compress`;
    // `join` turns a `null` entry into an empty line, so one process without a command line does
    // not spoil the answer.
    return (await query(text, z.array(z.string().nullable()), tableBytes)).join('\n');
  },
  async killTree({ pid }) {
    try {
      const args = ['/PID', `${pid}`, '/T', '/F'];
      await runSystemTool('taskkill.exe', args, { environment: environment(), maxBytes: answerBytes });
    } catch {
      // All of them may have ended meanwhile; the table tells.
    }
  },
  bootedAt: () => Date.now() - uptime() * 1000,
};
