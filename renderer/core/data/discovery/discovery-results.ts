import { z } from 'zod';
import { DiscoveryRunSummary } from '../../../../shared/contracts/discovery/discovery-run.ts';

/** What a run has left in the project. */
export const DiscoveryResults = z.strictObject({
  run: DiscoveryRunSummary,
  createdDesigns: z.int().min(0),
  createdTestCases: z.int().min(0),
});
export type DiscoveryResults = z.infer<typeof DiscoveryResults>;
