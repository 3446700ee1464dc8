/*
 * Trades the current login for a connection code and returns it with the account it was issued to.
 * The login record is taken once, before the request, and everything after is measured against it.
 */
import { z } from 'zod';
import { fetchApi, readData } from '../http/fetch-api.ts';
import type { LocalIdentity } from './local-identity.ts';
import type { SessionKeeper } from './session-keeper.ts';
import type { UserSession } from './user-session.ts';

/**
 * Kept as a string, since a number would turn 012345 into 12345.
 */
const ConnectionCode = z.object({ code: z.string().regex(/^\d{6}$/) });

export type AgentConnectionCode = LocalIdentity & { code: string };

/** Asks for the one-time code with which this computer becomes an agent of the projects. */
export async function issueAgentConnectionCode(
  session: UserSession,
  keeper: SessionKeeper,
  projectIdScope: readonly string[],
): Promise<AgentConnectionCode> {
  const record = await keeper.freshRecord();
  if (!record) throw new Error('Desktop login required');
  const response = await fetchApi(record.serverUrl, '/api/mobile-automation/auth/connection-code', {
    method: 'POST',
    body: { projectIdScope },
    token: record.token,
  });
  const reply = await readData(response);
  // The user may have logged out or changed while the request ran; a code for the earlier login
  // must not be handed out then.
  if (!response.ok || !session.isCurrentLogin(record)) throw new Error('Agent connection code was denied');
  const { data } = ConnectionCode.safeParse(reply);
  if (!data) throw new Error('Invalid Agent connection code response');
  return { code: data.code, userId: record.session.userId, serverUrl: record.serverUrl };
}
