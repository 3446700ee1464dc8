/*
 * Prices AI test case generation and takes payment for it from a project's billing record. The
 * route only quotes: it returns the price, the balances and any shortfall without charging.
 * chargeFor does the charging when the work is ordered. Both use the same billing lookup and price
 * function, so quote and charge agree as long as the balances have not moved in between.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { post, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { billingOf, moveCredits } from '../projects/billing-account.ts';

export type Work = { mode: 'pipeline' | 'fast'; designIds: string[]; maxSteps?: number | undefined };

/** A credit for each design, and one for every ten steps that may come of it. */
function priceOf({ mode, designIds, maxSteps = 20 }: Work): number {
  // Three designs with 25 steps cost 3 + 3 = 6 in pipeline mode and 3 in fast mode.
  return designIds.length + (mode === 'fast' ? 0 : Math.ceil(maxSteps / 10));
}

export const creditEstimateRoute: Route = post(
  '/api/projects/:projectId/ai-credit-estimates',
  {
    right: 'write',
    body: z.object({
      feature: z.literal('TESTCASE_GENERATION'),
      mode: z.enum(['pipeline', 'fast']),
      designIds: z.array(Id).min(1),
      maxSteps: z.int().min(1).max(100).optional(),
    }),
  },
  ({ project, body, db }) => {
    const { balance, trialBalance } = billingOf(db, project);
    const estimatedCredits = priceOf(body);
    // One ticket covers a request of whatever price, so any trial balance means no shortfall.
    // Otherwise a price of 6 against a balance of 4 is 2 short.
    const shortfall = trialBalance > 0 ? 0 : Math.max(0, estimatedCredits - balance);
    return {
      chargeUnit: trialBalance > 0 ? 'TRIAL_TICKET' : 'CREDIT',
      estimatedCredits,
      wallet: { balance, trialBalance },
      enforced: true,
      sufficient: shortfall === 0,
      shortfall,
    };
  },
);

/** Takes a trial ticket while there are any, then credits. */
export function chargeFor(db: Records, project: Project, work: Work) {
  const billing = billingOf(db, project);
  const feature = 'TESTCASE_GENERATION';
  if (billing.trialBalance > 0) {
    const trialBalance = billing.trialBalance - 1;
    db.billings.change(billing, { trialBalance });
    return { unit: 'TRIAL_TICKET', charged: 1, balance: billing.balance, trialBalance };
  }
  const charged = priceOf(work);
  // A balance equal to the price is enough. The check has to precede the move, which takes the
  // amount as a negative number.
  if (charged > billing.balance) refuse(402, 'api.error.credits.insufficient');
  const entry = { type: 'CONSUME', consumedAmount: charged, feature, usageStatus: 'SUCCEEDED' } as const;
  const { balance } = moveCredits(db, billing, { ...entry, amount: -charged });
  return { unit: 'CREDIT', charged, balance, trialBalance: 0 };
}
