import type { CheckpointReceipt } from '../../../shared/contracts/discovery/exploring/discovery-checkpoint.ts';
import type { InteractionResolution } from '../../../shared/contracts/discovery/interaction-exchange.ts';

/** Exploring is over, and the service goes on with the run. */
export type LoopCompletion =
  | { source: 'CHECKPOINT'; receipt: CheckpointReceipt }
  | { source: 'INTERACTION'; receipt: InteractionResolution };
