import { writeFileSync } from 'node:fs';
import type { RemoteControls } from '../shell/launch.ts';

/** Keeps a picture of the window in a file, for as long as the application runs where nobody sees it. */
export function keepPicture(controls: RemoteControls, file: string): void {
  let isAnnounced = false;
  const timer = setInterval(async () => {
    try {
      writeFileSync(file, await controls.picture());
      if (!isAnnounced) console.log(`The window, as it is now: ${file}`);
      isAnnounced = true;
    } catch {
      // The window is not there yet, or the application has ended.
    }
  }, 1000);
  timer.unref();
}
