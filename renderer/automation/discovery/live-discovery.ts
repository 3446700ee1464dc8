import type { DiscoveryState } from '../../../shared/contracts/discovery/discovery-state.ts';

const restingPhases: (DiscoveryState['phase'] | undefined)[] = ['IDLE', 'FINISHED', 'RECOVERY_REQUIRED'];

/** Whether an exploration is under way. One that a crash has interrupted is not: the next start ends it. */
export const isLiveDiscovery = (state: DiscoveryState | undefined): state is DiscoveryState =>
  state !== undefined && !restingPhases.includes(state.phase);

const workingPhases: DiscoveryState['phase'][] = ['STARTING', 'RUNNING', 'FINALIZING', 'STOPPING'];

/** Whether the exploration goes on by itself, and doesn't wait for its user. */
export const isWorkingPhase = (phase: DiscoveryState['phase']): boolean => workingPhases.includes(phase);
