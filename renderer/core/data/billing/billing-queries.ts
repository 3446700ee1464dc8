import { type QueryClient, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { projectKeys } from '../projects/project-keys.ts';
import { fetchCreditTransactions, fetchProjectBilling } from './billing-requests.ts';

/** The ledger's keys begin with the billing record's, so that refreshing the record refreshes the ledger too. */
export const billingQueryKeys = {
  billing: (projectId: string) => [...projectKeys.detail(projectId), 'billing'],
  transactions: (projectId: string, page: number) => [
    ...billingQueryKeys.billing(projectId),
    'transactions',
    page,
  ],
};

export function useProjectBilling(projectId: string) {
  return useQuery({
    queryKey: billingQueryKeys.billing(projectId),
    queryFn: async () => requireData((await fetchProjectBilling(projectId)).data),
    enabled: projectId !== '',
  });
}

export function useCreditTransactions(projectId: string, page: number) {
  return useQuery({
    queryKey: billingQueryKeys.transactions(projectId, page),
    queryFn: async () => requireData((await fetchCreditTransactions(projectId, page)).data),
    enabled: projectId !== '',
  });
}

/** A plan shows in the project and in the list of projects too; all their keys begin alike. */
export const invalidateBilling = (client: QueryClient): Promise<void> => invalidate(client, projectKeys.all);
