import { z } from 'zod';
import { boundedText } from '../primitives.ts';
import { isDistinct } from '../record-rule.ts';

const mostProjects = 50;

/** The projects that an agent may serve. */
export const AgentProjectIds = z.array(boundedText(200)).min(1).max(mostProjects).refine(isDistinct);

export const servesMostProjects = ({ projectIds }: { projectIds: readonly string[] }) =>
  projectIds.length >= mostProjects;

/** Makes this computer an automation agent of these projects. */
export const AgentRegistration = z.strictObject({
  name: z.string().trim().min(1).max(100),
  projectIds: AgentProjectIds,
});
export type AgentRegistration = z.infer<typeof AgentRegistration>;

export type AgentErrorCode =
  | 'SECURE_STORAGE_UNAVAILABLE'
  | 'LOGIN_REQUIRED'
  | 'REVOCATION_UNCONFIRMED'
  | 'LOCAL_STORAGE_FAILED'
  | 'ACCOUNT_CHANGED'
  | 'ACCESS_DENIED'
  | 'REQUEST_FAILED'
  | 'INVALID_INPUT'
  | 'ALREADY_REGISTERED'
  /** The agent serves as many projects as it may, and still has something to do or to tell. */
  | 'PROJECT_LIMIT';

/** What this computer is to the service: an agent, none, or one whose standing is in doubt. */
export type AgentState =
  | { status: 'registered'; agentId: string; name: string; projectIds: string[] }
  | { status: 'disconnected'; projectIds: [] }
  | {
      status: 'error';
      error: AgentErrorCode;
      /** Empty unless a registered agent could not be linked to a further project. */
      projectIds: string[];
      agentId?: string;
      name?: string;
    };
