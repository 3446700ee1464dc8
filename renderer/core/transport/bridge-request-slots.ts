import { createSlotGate } from './slot-gate.ts';

/** Two fewer than the main process accepts, which leaves room for its own requests. */
export const acquireBridgeRequestSlot = createSlotGate(6);
