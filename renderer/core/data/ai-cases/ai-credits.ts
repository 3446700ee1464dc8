import { keepPreviousData, type QueryClient, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { billingQueryKeys } from '../billing/billing-queries.ts';
import { invalidate } from '../cached-views.ts';
import { projectKeys } from '../projects/project-keys.ts';
import { api } from '../service-calls.ts';
import type { AiGenerationMode } from './ai-draft-records.ts';

export type AiCreditEstimateRequest = {
  feature: 'TESTCASE_GENERATION';
  mode: AiGenerationMode;
  designIds: string[];
  /** Only for detailed drafts. */
  maxSteps?: number;
};

export type CreditEstimate = {
  /** `trialTicket` when the run will use one; any other value means credits. */
  chargeUnit: string;
  estimatedCredits: number;
  wallet: { balance: number; trialBalance: number };
  /** Credits are really charged. */
  enforced: boolean;
  sufficient: boolean;
  /** What is missing when they are not sufficient. */
  shortfall: number;
};

export const aiCreditKeys = {
  all: (projectId: string) => [...projectKeys.detail(projectId), 'credits'],
  estimate: (projectId: string, body: AiCreditEstimateRequest) => [
    ...aiCreditKeys.all(projectId),
    'estimate',
    body,
  ],
};

export const estimateAiCredits = (projectId: string, body: AiCreditEstimateRequest) =>
  api.post<CreditEstimate>(`/projects/${projectId}/ai-credit-estimates`, body);

/** What a run will cost; the last answer stays while another choice is being estimated. */
export function useAiCreditEstimate(projectId: string, body: AiCreditEstimateRequest, enabled: boolean) {
  const hasDesigns = body.designIds.length > 0;
  return useQuery({
    queryKey: aiCreditKeys.estimate(projectId, body),
    queryFn: async () => requireData((await estimateAiCredits(projectId, body)).data),
    enabled: enabled && projectId !== '' && hasDesigns,
    staleTime: 10_000,
    retry: false,
    placeholderData: hasDesigns ? keepPreviousData : undefined,
  });
}

export const invalidateAiCredits = (client: QueryClient, projectId: string): Promise<void> =>
  invalidate(client, aiCreditKeys.all(projectId), billingQueryKeys.billing(projectId));
