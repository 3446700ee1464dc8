import { createRequire } from 'node:module';

export type Choice =
  | { shell: 'electron'; program: string; why: string }
  | { shell: 'stand-in'; presence: 'window' | 'headless'; why: string };

/** Takes the real desktop shell where it can run, which needs a display and its own large download. */
export function chooseShell(): Choice {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY)
    return { shell: 'stand-in', presence: 'headless', why: 'there is no display, which Electron needs' };
  try {
    // The package answers the path of its program, and fetches it first when it is missing.
    const program = createRequire(import.meta.url)('electron') as string;
    return { shell: 'electron', program, why: 'its program is installed' };
  } catch {
    return { shell: 'stand-in', presence: 'window', why: "Electron's program could not be fetched" };
  }
}
