import { z } from 'zod';
import { AgentProjectIds } from '../../../shared/contracts/channels/agent-state.ts';
import { product } from '../../../shared/product.ts';

export const AgentToken = z.string().regex(new RegExp(`^${product.tokenPrefix}_agent_[0-9a-f]{48}$`));

/** The content of `agent-session.enc`: with this, the server takes the computer for its agent. */
export const StoredAgentCredential = z.object({
  serverUrl: z.string(),
  userId: z.string(),
  agentId: z.string().min(1),
  name: z.string(),
  projectIds: AgentProjectIds,
  token: AgentToken,
});
export type StoredAgentCredential = z.infer<typeof StoredAgentCredential>;

/** What one execution is lent; its projects are those that the server allowed when the execution began. */
export type ExecutionCredential = Readonly<
  Omit<StoredAgentCredential, 'projectIds'> & { projectIds: readonly string[] }
>;
