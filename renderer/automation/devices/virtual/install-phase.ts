import type { VirtualDeviceSetupState } from '../../../../shared/contracts/devices/virtual-device-setup.ts';

type Phase = VirtualDeviceSetupState['phase'];

const restingPhases: ReadonlySet<Phase> = new Set(['IDLE', 'DONE', 'FAILED', 'CANCELLED']);

export const isInstalling = (phase: Phase) => !restingPhases.has(phase);

/** While a licence waits for its answer there is no progress to show. */
export const hasProgress = (phase: Phase) => isInstalling(phase) && phase !== 'LICENSE';
