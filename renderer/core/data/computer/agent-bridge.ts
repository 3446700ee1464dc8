import type { AgentRegistration, AgentState } from '../../../../shared/contracts/channels/agent-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** What this computer is to the service, and the ways to change it. */
export const agentBridge = {
  /** Registers this computer when it is no agent yet, and has it serve the project. */
  ensureProject: (projectId: string): Promise<AgentState> => getDesktopBridge().ensureProjectAgent(projectId),
  getState: (): Promise<AgentState> => getDesktopBridge().getAgentState(),
  register: (registration: AgentRegistration): Promise<AgentState> =>
    getDesktopBridge().registerAgent(registration),
  rotate: (): Promise<AgentState> => getDesktopBridge().rotateAgent(),
  disconnect: (): Promise<AgentState> => getDesktopBridge().disconnectAgent(),
};
