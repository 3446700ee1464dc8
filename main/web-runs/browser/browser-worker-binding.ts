import type { AuthorityBudget, BrowserWorkerPlan } from './browser-worker-plan.ts';
import type { OwnedProcessIdentity } from './owned-process-identity.ts';

/** What a run's helper process is started with, and whom it asks before each step towards a browser. */
export type BrowserWorkerBinding = {
  /** The path of the helper's program. */
  entry: string;
  plan: BrowserWorkerPlan;
  /** Journals the helper, before it is told anything. */
  registered: (identity: OwnedProcessIdentity) => void | Promise<void>;
  authorityBudget: () => AuthorityBudget;
  /** Journals that a browser may exist, before one may. */
  allowLaunch: () => void | Promise<void>;
};
