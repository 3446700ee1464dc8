/*
 * Exchanges a connection code, issued through the user's session, for an agent on the server. The
 * reply is read in two stages: first the agent's id, which makes it possible to revoke the agent,
 * then the token and projects, which make it usable. Failures up to the id are thrown; after it,
 * an unusable grant only leaves the credential out.
 */
import { z } from 'zod';
import { AgentProjectIds, type AgentRegistration } from '../../../shared/contracts/channels/agent-state.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import { fetchApi, readData } from '../http/fetch-api.ts';
import type { LocalIdentity } from '../session/local-identity.ts';
import { AgentToken, type StoredAgentCredential } from './agent-credential.ts';
import { AgentFailure } from './agent-failure.ts';
import { RevocationTarget } from './agent-revocation-journal.ts';

/**
 * Kept apart from `Grant`, so that a reply with a bad token or project list still yields the id of
 * an agent that now exists.
 */
const CreatedAgent = z.object({ agentId: RevocationTarget.shape.agentId });
const Grant = z.object({ agentToken: AgentToken, allowedProjects: AgentProjectIds });

/** What the server shows of this computer in its list of agents. */
export type ComputerDescription = { os: string; appVersion: string };

export type NewAgent = {
  target: RevocationTarget;
  /** Missing when the server granted something else than was asked for. */
  credential: StoredAgentCredential | undefined;
};

/** Has the server make an agent of this computer. Once this answers, the agent exists and must not be lost. */
export async function requestAgent(
  auth: Pick<DesktopAuth, 'issueAgentConnectionCode'>,
  { userId, serverUrl }: LocalIdentity,
  { name, projectIds }: AgentRegistration,
  computer: ComputerDescription,
): Promise<NewAgent> {
  const issued = await auth.issueAgentConnectionCode(projectIds);
  // The code belongs to whoever was signed in when it was issued, which may no longer be the
  // account the caller identified.
  if (issued.userId !== userId || issued.serverUrl !== serverUrl) throw new AgentFailure('ACCOUNT_CHANGED');

  const response = await fetchApi(serverUrl, '/api/mobile-automation/auth/exchange-code', {
    method: 'POST',
    body: { code: issued.code, agentName: name, ...computer },
  });
  if (!response.ok) {
    // The body is not read here, and cancelling it lets go of the connection.
    await response.body?.cancel();
    throw new AgentFailure(response.status === 403 ? 'ACCESS_DENIED' : 'REQUEST_FAILED');
  }
  const reply = await readData(response);
  const { data: agent } = CreatedAgent.safeParse(reply);
  if (!agent) throw new AgentFailure('REQUEST_FAILED');

  const target = { serverUrl, userId, agentId: agent.agentId, name };
  const { data: grant } = Grant.safeParse(reply);
  // Order does not matter: for `a, b` a grant of `b, a` fits, while `a` alone fails on its length.
  // Without a valid grant the length is `undefined`, so the second half is not reached.
  const isAsAsked =
    grant?.allowedProjects.length === projectIds.length &&
    grant.allowedProjects.every((id) => projectIds.includes(id));
  return {
    target,
    credential: isAsAsked
      ? { ...target, projectIds: grant.allowedProjects, token: grant.agentToken }
      : undefined,
  };
}
