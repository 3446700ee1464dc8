/*
 * Signs a person in at the service and writes the resulting session, encrypted, into the profile's
 * user data. Cipher and folder come from the same profile, so they belong together.
 */
import type { Person } from '../../dev/service/sample/people.ts';
import type { Service } from '../../dev/service/service.ts';
import { profileLayout } from '../../dev/shell/profile-layout.ts';
import { DevelopmentKeychain } from '../../dev/shell/safe-storage.ts';
import { DesktopSessionRecord } from '../../main/core/session/session-record.ts';
import { osCipher } from '../../main/core/storage/os-cipher.ts';
import { openSecureStore } from '../../main/core/storage/secure-json-store.ts';

/** Leaves a profile as if this person had signed in before the last quit. */
export function storeSession(profile: string, service: Service, person: Person): void {
  const { token, expiresAt, user } = service.control.signIn(person);
  const cipher = osCipher(new DevelopmentKeychain(profile));
  const folder = { path: profileLayout(profile).userData, cipher };
  // The record is parsed before it is saved: one that doesn't fit the schema throws, and nothing
  // is written.
  openSecureStore(folder, 'desktop-session.enc').save(
    DesktopSessionRecord.parse({
      serverUrl: service.origin,
      token,
      session: { userId: user.id, email: user.email, name: user.name, expiresAt },
    }),
  );
}
