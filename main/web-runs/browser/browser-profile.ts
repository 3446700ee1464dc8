import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Every other address that a browser cannot open by itself needs a person's consent, which nobody gives here. */
const preferences = { policy: { url_blocklist: ['mailto:*'] } };

/**
 * Makes the profile of one run's browser, in which no page can start the user's mail program. On Unix its path has to be
 * short, as the browser keeps a socket there.
 */
export async function createBrowserProfile(root: string): Promise<string> {
  await mkdir(root, { recursive: true, mode: 0o700 });
  const profile = await mkdtemp(join(root, 'p'));
  await mkdir(join(profile, 'Default'));
  await writeFile(join(profile, 'Default', 'Preferences'), JSON.stringify(preferences));
  return profile;
}

/** Also for the folder of all profiles, once nothing runs that could use one. */
export const removeBrowserProfile = (path: string) =>
  rm(path, { recursive: true, force: true, maxRetries: 3 });
