import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Puts the stand-in for the emulator into an Android SDK folder, with these images to boot. */
export function installEmulator(sdkFolder: string, ...avdNames: string[]): void {
  for (const folder of ['emulator', 'avds']) mkdirSync(join(sdkFolder, folder), { recursive: true });
  copyFileSync(
    join(import.meta.dirname, 'command-line-tools/emulator'),
    join(sdkFolder, 'emulator/emulator'),
  );
  for (const name of avdNames) writeFileSync(join(sdkFolder, 'avds', name), '');
}
