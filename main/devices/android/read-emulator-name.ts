import type { Adb } from './adb.ts';

/** The name of an emulator's image. Its id says nothing, as the next one that is started gets the same. */
export async function readEmulatorName(adb: Adb, serial: string, signal?: AbortSignal): Promise<string> {
  const output = await adb(['-s', serial, 'emu', 'avd', 'name'], { timeoutMs: 3000, signal });
  const [name = ''] = output.trim().split(/\r?\n/);
  return name;
}
