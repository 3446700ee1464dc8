import type { Agent } from '../records/agents.ts';
import type { Session, User } from '../records/people.ts';
import { refuse } from './refusal.ts';
import type { ServiceContext } from './service-context.ts';

/** Who may call a route: a signed-in user, a registered computer, either of them, or anybody. */
export type Callers = {
  user: { user: User; session: Session };
  agent: { user: User; agent: Agent };
  either: { user: User; agent?: Agent };
  anyone: Record<never, never>;
};
export type Caller = keyof Callers;

/** An agent acts for its owner, so there is a user in every case but the open one. */
export function identify(
  context: ServiceContext,
  caller: Caller,
  token: string | undefined,
): { user?: User; session?: Session; agent?: Agent } {
  if (caller === 'anyone') return token ? refuse(400, 'api.error.badRequest') : {};
  const isAgent = caller === 'agent' || (caller === 'either' && token?.includes('_agent_'));
  return isAgent ? identifyAgent(context, token) : identifyUser(context, token);
}

function identifyUser({ db, clock }: ServiceContext, token: string | undefined) {
  const session = token ? db.sessions.where({ token }).first() : undefined;
  const user = db.users.find(session?.userId);
  const isValid = user && session && Date.parse(session.expiresAt) > clock.now();
  return isValid ? { user, session } : refuse(401, 'api.error.unauthorized');
}

function identifyAgent({ db }: ServiceContext, token: string | undefined) {
  if (!token) return refuse(401, 'api.error.mobileAgent.tokenRequired');
  const agent = db.agents.where({ token }).first();
  const user = db.users.find(agent?.userId);
  if (!agent || !user) return refuse(401, 'api.error.mobileAgent.tokenInvalid');
  return agent.revoked ? refuse(403, 'api.error.mobileAgent.revoked') : { user, agent };
}
