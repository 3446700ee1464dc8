/*
 * Signs a person in through the service's control and saves the encrypted session in the profile's
 * user data folder, where hasStoredSession looks for it. That check sees only whether the file
 * exists, so an expired session counts as stored too.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { DesktopSessionRecord } from '../../main/core/session/session-record.ts';
import { osCipher } from '../../main/core/storage/os-cipher.ts';
import { openSecureStore } from '../../main/core/storage/secure-json-store.ts';
import type { Person } from '../service/sample/people.ts';
import type { Service } from '../service/service.ts';
import { profileLayout } from '../shell/profile-layout.ts';
import { DevelopmentKeychain } from '../shell/safe-storage.ts';

const sessionFile = 'desktop-session.enc';

export const hasStoredSession = (profile: string) =>
  existsSync(join(profileLayout(profile).userData, sessionFile));

/** Leaves a profile as if this person had signed in before the last quit. */
export function storeSession(
  profile: string,
  service: Pick<Service, 'origin' | 'control'>,
  person: Person,
): void {
  const { token, expiresAt, user } = service.control.signIn(person);
  // The keychain belongs to the same profile as the file that it encrypts.
  const cipher = osCipher(new DevelopmentKeychain(profile));
  const folder = { path: profileLayout(profile).userData, cipher };
  // The record is parsed before save is called, so one of the wrong shape throws and nothing is
  // written.
  openSecureStore(folder, sessionFile).save(
    DesktopSessionRecord.parse({
      serverUrl: service.origin,
      token,
      session: { userId: user.id, email: user.email, name: user.name, expiresAt },
    }),
  );
}
