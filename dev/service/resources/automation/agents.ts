/*
 * Pairs a user's computer with the account and looks after its agent record from then on. The user
 * gets a short-lived code for chosen projects, and the computer trades it for a token. The code's
 * record carries the user and the projects from one request to the other, which is why the
 * exchange can be open to any caller. Later calls rotate the token, revoke the agent or widen its
 * projects.
 */
import { randomInt } from 'node:crypto';
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { projectFor } from '../../core/rights.ts';
import { get, post, type Route } from '../../core/routes.ts';
import { newToken } from '../../core/tokens.ts';
import type { Agent } from '../../records/agents.ts';
import type { User } from '../../records/people.ts';
import type { Records } from '../../records/records.ts';
import { endAttemptsOf } from './runs/attempts.ts';

const fiveMinutes = 300_000;

const NewAgent = z.object({
  code: z.string().regex(/^\d{6}$/),
  agentName: z.string().min(1).max(100),
  os: z.string().regex(/^\w+-\w+$/),
  appVersion: z.string(),
});

export const agentRoutes: Route[] = [
  post(
    '/api/mobile-automation/auth/connection-code',
    { body: z.object({ projectIdScope: z.array(Id).min(1).max(50) }) },
    ({ user, body, db, clock }) => {
      // Repeated ids are dropped, so each project's write right is checked once, before any code
      // is drawn.
      const projectIds = [...new Set(body.projectIdScope)];
      for (const id of projectIds) projectFor(db, user, id, 'write');
      // Numbers run from 0 to 999999. Padding turns 42 into 000042, which the exchange needs, as
      // it accepts exactly six digits.
      const code = String(randomInt(1_000_000)).padStart(6, '0');
      db.connectionCodes.add({ code, userId: user.id, projectIds, expiresAt: clock.iso(fiveMinutes) });
      return { code };
    },
  ),

  post(
    '/api/mobile-automation/auth/exchange-code',
    { caller: 'anyone', body: NewAgent },
    ({ body: { code, agentName: name, os, appVersion }, db, clock }) => {
      const connection = db.connectionCodes.where({ code }).first();
      // An unknown code and an expired one get the same answer. The moment of expiry itself
      // already counts as expired.
      if (!connection || Date.parse(connection.expiresAt) <= clock.now()) {
        return refuse(403, 'api.error.mobileAgent.tokenInvalid');
      }
      // The record is used up here, so it cannot yield a second agent.
      db.connectionCodes.remove(connection);
      const { userId, projectIds: allowedProjects } = connection;
      const token = newToken('agent');
      const agent = db.agents.add({ userId, token, name, os, appVersion, allowedProjects, revoked: false });
      return { agentToken: token, agentId: agent.id, allowedProjects };
    },
  ),

  get('/api/mobile-automation/auth/agent-session', { caller: 'agent' }, ({ agent }) => ({
    agentId: agent.id,
    allowedProjects: agent.allowedProjects,
  })),

  post('/api/mobile-automation/auth/agent-rotate', { caller: 'agent' }, ({ agent, db }) => {
    // Only the token changes; the agent keeps its id and its projects.
    const { id, token } = db.agents.change(agent, { token: newToken('agent') });
    return { agentId: id, agentToken: token };
  }),

  post('/api/mobile-automation/agents/:agentId/revoke', {}, ({ user, params, db, clock }) => {
    const agent = ownAgent(db, user, params.agentId);
    db.agents.change(agent, { revoked: true });
    endAttemptsOf(db, clock, agent);
  }),

  post(
    '/api/mobile-automation/agents/:agentId/projects',
    { right: 'write', body: z.object({ projectId: Id }) },
    ({ project, user, params, db }) => {
      const agent = ownAgent(db, user, params.agentId);
      // Adding a project that is already allowed leaves the list as it was.
      const allowedProjects = [...new Set([...agent.allowedProjects, project.id])];
      db.agents.change(agent, { allowedProjects });
    },
  ),
];

function ownAgent(db: Records, user: User, id: string): Agent {
  const agent = db.agents.find(id);
  // Somebody else's agent is answered like one that does not exist.
  return agent?.userId === user.id ? agent : refuse(404, 'api.error.notFound');
}
