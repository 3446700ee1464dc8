import { join } from 'node:path';

/** Where things lie in a development profile. */
export function profileLayout(profile: string) {
  return {
    /** The application's own files. */
    userData: join(profile, 'user-data'),
    /** What the pages' browser keeps. */
    chromium: join(profile, 'chromium'),
    keychainKey: join(profile, 'keychain.key'),
    instance: join(profile, 'instance'),
    downloads: join(profile, 'downloads'),
  };
}
