import { readTcpSockets } from '../../core/http/tcp-sockets.ts';
import { runToolText } from '../tools/run-device-command.ts';

type Run = (program: string, args: readonly string[]) => Promise<string>;

const findOnWindows = (port: number) =>
  `Get-NetTCPConnection -State Listen -LocalPort ${port} | ForEach-Object { Get-CimInstance Win32_Process -Filter "ProcessId=$($_.OwningProcess)" } | Invoke-CimMethod -MethodName GetOwnerSid | Where-Object Sid -eq ([Security.Principal.WindowsIdentity]::GetCurrent().User.Value) | ForEach-Object Sid`;

/**
 * Whether this user's own programs answer at a port of this computer. Another user's server could take the port first,
 * and would be told whatever is typed.
 */
export async function isOwnServer(
  address: string,
  platform: NodeJS.Platform = process.platform,
  run: Run = runToolText,
): Promise<boolean> {
  const port = Number(new URL(address).port);
  const userId = process.getuid?.();
  if (platform === 'linux') {
    const servers = readTcpSockets().filter((socket) => socket.isListening && socket.localPort === port);
    return servers.length > 0 && servers.every((server) => server.userId === userId);
  }
  // Both tools name no other user's program.
  const found =
    platform === 'win32'
      ? run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', findOnWindows(port)])
      : run('/usr/sbin/lsof', ['-nP', '-t', '-a', '-u', String(userId), `-iTCP:${port}`, '-sTCP:LISTEN']);
  return (await found.catch(() => '')).trim() !== '';
}
