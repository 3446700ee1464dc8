/*
 * Trades a one-time login code for a session and lets the holder read, renew or end that session.
 * The code comes from the sign-in page, which stored it with a challenge, a state and a port that
 * must all match here. Exchange and renewal both end in openSession.
 */
import { createHash } from 'node:crypto';
import { z } from 'zod';
import { refuse } from '../core/refusal.ts';
import { type Call, del, get, post, type Route } from '../core/routes.ts';
import { newToken } from '../core/tokens.ts';
import type { Session, User } from '../records/people.ts';

const minutes = 60_000;
/**
 * Seven days in milliseconds, 604,800,000.
 */
const sessionLength = 7 * 24 * 60 * minutes;
const path = '/api/mobile-automation/auth/desktop-session';

const Exchange = z.object({
  code: z.string(),
  codeVerifier: z.string().regex(/^[\w-]{43}$/),
  state: z.string(),
  callbackPort: z.int(),
});

export const sessionRoutes: Route[] = [
  post(
    '/api/mobile-automation/auth/desktop-exchange',
    { caller: 'anyone', body: Exchange },
    ({ body, db, clock }) => {
      const login = db.loginCodes.where({ code: body.code }).first();
      // The PKCE check: the login holds the base64url SHA-256 of a verifier that the client
      // reveals only now.
      const challenge = createHash('sha256').update(body.codeVerifier).digest('base64url');
      const fits =
        login &&
        login.challenge === challenge &&
        login.state === body.state &&
        login.callbackPort === body.callbackPort &&
        Date.parse(login.expiresAt) > clock.now();
      const user = fits ? db.users.find(login.userId) : undefined;
      // Unknown, expired and mismatched codes get the same refusal, and the stored code stays.
      if (!user || !login) return refuse(400, 'api.error.auth.tokenInvalid');
      // Removing the login makes the code work once.
      db.loginCodes.remove(login);
      return openSession({ db, clock }, user);
    },
  ),

  get(path, {}, ({ user }) => ({ user: { id: user.id } })),

  post(path, {}, ({ user, session, db, clock }) => {
    // Requests that are under way still carry the old token.
    db.sessions.change(session, { expiresAt: clock.iso(minutes) });
    return openSession({ db, clock }, user);
  }),

  del(path, {}, ({ session, db }) => db.sessions.remove(session)),

  get('/api/users/me', {}, ({ user }) => user),
];

type Desk = Pick<Call<'', unknown, unknown, 'anyone', undefined>, 'db' | 'clock'>;

/**
 * The length is in milliseconds and counts from the given clock.
 */
export function openSession({ db, clock }: Desk, user: User, length = sessionLength) {
  const session: Session = db.sessions.add({
    token: newToken('usr'),
    userId: user.id,
    expiresAt: clock.iso(length),
  });
  const { id, email, name } = user;
  return { token: session.token, expiresAt: session.expiresAt, user: { id, email, name } };
}
