import { z } from 'zod';
import {
  type AgentErrorCode,
  type AgentState,
  servesMostProjects,
} from '../../../shared/contracts/channels/agent-state.ts';
import { createOperationQueue } from '../activity/operation-queue.ts';
import type { DesktopAuth } from '../auth/desktop-auth.ts';
import type { LocalIdentity } from '../session/local-identity.ts';
import { AgentFailure, failedState } from './agent-failure.ts';
import type { AgentRegistry } from './agent-registry.ts';
import { assertRecentAccount, readRecentAccount } from './current-account.ts';
import { hasOpenRuns } from './has-open-runs.ts';

type EnsureAgentProjectOptions = {
  registry: Pick<AgentRegistry, 'getState' | 'register' | 'disconnect'>;
  auth: Pick<DesktopAuth, 'getRecentSession' | 'getServerUrl' | 'requestApi'>;
  agentName: string;
  /** Whether something on this computer works that a repair of the registration would cut off. */
  isLocallyBusy: () => boolean;
  /** Whether this agent has something here that only it can end or send. */
  hasUnfinishedWork: (agent: LocalIdentity & { agentId: string }) => boolean;
};

const ProjectId = z.string().max(200).regex(/\S/);

/** What a fresh registration puts right. */
const repairable: readonly AgentErrorCode[] = [
  'ACCESS_DENIED',
  'REVOCATION_UNCONFIRMED',
  'LOCAL_STORAGE_FAILED',
];

/** Registers this computer, links it to a further project or repairs its registration, whichever the project needs. */
export function createEnsureAgentProject(options: EnsureAgentProjectOptions) {
  const enqueue = createOperationQueue();
  return (projectId: string): Promise<AgentState> =>
    enqueue(() => ensureAgentProject(options, projectId).catch(failedState));
}

async function ensureAgentProject(
  options: EnsureAgentProjectOptions,
  projectId: string,
): Promise<AgentState> {
  const { registry, auth, agentName, isLocallyBusy } = options;
  if (!ProjectId.safeParse(projectId).success) throw new AgentFailure('INVALID_INPUT');
  const account = await readRecentAccount(auth);
  if (!account) throw new AgentFailure('LOGIN_REQUIRED');

  let state = await registry.getState();
  await assertRecentAccount(auth, account);
  const isBroken = state.status === 'error' && repairable.includes(state.error) && !isLocallyBusy();
  const fullAgent = findFullAgent(state, projectId);
  if (fullAgent && (await isNeeded(options, account, fullAgent))) {
    return { ...fullAgent, status: 'error', error: 'PROJECT_LIMIT' };
  }
  await assertRecentAccount(auth, account);
  if (isBroken || fullAgent) {
    state = await registry.disconnect();
    if (state.status === 'error') return state;
  }

  if (state.status === 'disconnected') {
    state = await registry.register({ name: agentName, projectIds: [projectId] });
  } else if (state.status === 'registered' && !state.projectIds.includes(projectId)) {
    const path = `/api/mobile-automation/agents/${encodeURIComponent(state.agentId)}/projects`;
    const { status } = await auth.requestApi({ path, method: 'POST', body: { projectId } });
    await assertRecentAccount(auth, account);
    if (status !== 200) {
      return { ...state, status: 'error', error: status === 403 ? 'ACCESS_DENIED' : 'REQUEST_FAILED' };
    }
    state = await registry.getState();
  }
  await assertRecentAccount(auth, account);
  return state;
}

type RegisteredAgent = Extract<AgentState, { status: 'registered' }>;

/** The agent, if it can't serve the project beside its others. */
function findFullAgent(state: AgentState, projectId: string): RegisteredAgent | undefined {
  const isFull =
    state.status === 'registered' && !state.projectIds.includes(projectId) && servesMostProjects(state);
  return isFull ? state : undefined;
}

/** Whether a registration can't be given up yet, as what it runs, waits for or has to send would be lost. */
async function isNeeded(
  { auth, isLocallyBusy, hasUnfinishedWork }: EnsureAgentProjectOptions,
  account: LocalIdentity,
  { agentId, projectIds }: RegisteredAgent,
): Promise<boolean> {
  const isWorking = () => isLocallyBusy() || hasUnfinishedWork({ ...account, agentId });
  // Something may have begun while the service answered.
  return isWorking() || (await hasOpenRuns(auth, agentId, projectIds)) || isWorking();
}
