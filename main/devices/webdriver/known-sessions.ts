import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

/** A session that this application began on an automation server and has not ended yet. */
export type KnownSession = {
  /** The server's origin. */
  serverUrl: string;
  sessionId: string;
  deviceId: string;
  platform: MobilePlatform;
};

const mostSessions = 100;
const sessions = new Map<string, KnownSession>();

const keyOf = (serverUrl: string, sessionId: string) => `${serverUrl}\0${sessionId}`;

/** Sessions that are never ended, as on a phone that was pulled out, must not pile up: the oldest gives way. */
export function rememberSession(session: KnownSession): void {
  sessions.set(keyOf(session.serverUrl, session.sessionId), { ...session });
  const [oldest] = sessions.keys();
  if (sessions.size > mostSessions && oldest !== undefined) sessions.delete(oldest);
}

export function forgetSession({ serverUrl, sessionId }: Pick<KnownSession, 'serverUrl' | 'sessionId'>): void {
  sessions.delete(keyOf(serverUrl, sessionId));
}

/** The sessions on one automation server, the oldest first. */
export function getKnownSessions(serverUrl: string): KnownSession[] {
  return [...sessions.values()]
    .filter((session) => session.serverUrl === serverUrl)
    .map((session) => ({ ...session }));
}
