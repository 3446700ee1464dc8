import { canonicalServerOrigin } from './server-origin.ts';

/** A user of one server. What this computer keeps, it keeps for one of them. */
export type LocalIdentity = { userId: string; serverUrl: string };

export function isSameAccount(first: LocalIdentity | null | undefined, second: LocalIdentity): boolean {
  return first?.userId === second.userId && first.serverUrl === second.serverUrl;
}

/** Like `isSameAccount`, for an identity from the disk, which may still name the service's former origin. */
export function sameIdentity(stored: LocalIdentity | null | undefined, current: LocalIdentity): boolean {
  return stored?.userId === current.userId && canonicalServerOrigin(stored.serverUrl) === current.serverUrl;
}
