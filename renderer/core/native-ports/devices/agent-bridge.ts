import type { AgentRegistration, AgentState } from '../../../../shared/contracts/channels/agent-state.ts';
import { requireDesktopConnection } from './require-desktop-connection.ts';

/** What this computer is to the service, and the ways to change it. */
export const agentBridge = {
  /** Registers this computer when it is no agent yet, and has it serve the project. */
  ensureProject: async (projectId: string): Promise<AgentState> =>
    requireDesktopConnection().ensureProjectAgent(projectId),
  getState: async (): Promise<AgentState> => requireDesktopConnection().getAgentState(),
  register: async (registration: AgentRegistration): Promise<AgentState> =>
    requireDesktopConnection().registerAgent(registration),
  rotate: async (): Promise<AgentState> => requireDesktopConnection().rotateAgent(),
  disconnect: async (): Promise<AgentState> => requireDesktopConnection().disconnectAgent(),
};
