import type { Shell } from 'electron';
import { systemBrowser } from './system-browser.ts';

/** What the application leaves to the system. */
export const shell = {
  beeps: 0,
  beep: () => {
    shell.beeps += 1;
  },
  openExternal: (address: string) => systemBrowser.open(address),
} satisfies Pick<Shell, 'beep' | 'openExternal'> & { beeps: number };
