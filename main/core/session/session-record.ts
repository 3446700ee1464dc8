import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import { product } from '../../../shared/product.ts';

const UserToken = z.string().regex(new RegExp(`^${product.tokenPrefix}_usr_[0-9a-f]{64}$`));

/** Where the server knows the user's session: it is read, renewed and revoked there. */
export const sessionPath = '/api/mobile-automation/auth/desktop-session';

/** The content of `desktop-session.enc`. */
export const DesktopSessionRecord = z.object({
  serverUrl: z.string(),
  token: UserToken,
  session: z.object(DesktopSession.shape),
  /** Names this login on this computer, through all renewals of its token. Never sent to the server. */
  nativeSessionBinding: z
    .string()
    .regex(/^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/)
    .default(() => randomUUID()),
  /** When the server gave the token out. Files of earlier versions do not say so, and count as new. */
  acceptedAt: z.string().default(() => new Date().toISOString()),
});
export type DesktopSessionRecord = z.infer<typeof DesktopSessionRecord>;

/** What the server answers to a login and to a renewal. */
export const DesktopSessionReply = z.object({
  token: UserToken,
  expiresAt: z.string(),
  user: z.object({ id: z.string(), email: z.string(), name: z.string() }),
});

/** Whether half of the token's life is over. */
export function isHalfOver({ acceptedAt, session }: DesktopSessionRecord): boolean {
  return msUntilExpiry(session) < (Date.parse(session.expiresAt) - Date.parse(acceptedAt)) / 2;
}

/** A time that does not parse counts as past. */
export function msUntilExpiry({ expiresAt }: { expiresAt: string }): number {
  return Date.parse(expiresAt) - Date.now() || 0;
}
