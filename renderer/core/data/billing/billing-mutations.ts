import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { invalidateBilling } from './billing-queries.ts';
import * as requests from './billing-requests.ts';

type Change<Argument, Data> = (projectId: string, argument: Argument) => Promise<{ data: Data }>;
type Options = {
  /** Money may have moved although the answer was a failure or never came. */
  refreshesAfterFailure?: boolean;
  /** The caller tells of a failure in a way of its own. */
  isSilent?: boolean;
};

function useBillingChange<Argument, Data>(
  projectId: string,
  change: Change<Argument, Data>,
  { refreshesAfterFailure = false, isSilent = false }: Options = {},
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: async (argument: Argument) => (await change(projectId, argument)).data,
    onSuccess: () => invalidateBilling(client),
    onError: (error) => {
      if (!isSilent) showApiErrorModal(error);
      return refreshesAfterFailure ? invalidateBilling(client) : undefined;
    },
  });
}

/** An order alone changes nothing that is shown. */
export const useCreateCreditOrder = (projectId: string) =>
  useMutation({
    mutationFn: async (productCode: string) =>
      (await requests.createCreditOrder(projectId, productCode)).data,
  });

export const useConfirmCreditOrder = (projectId: string) =>
  useBillingChange(projectId, requests.confirmCreditOrder, { refreshesAfterFailure: true, isSilent: true });

export const useRefundCreditOrder = (projectId: string) =>
  useBillingChange(projectId, requests.refundCreditOrder);

export const useRegisterBillingMethod = (projectId: string) =>
  useBillingChange(projectId, requests.registerBillingMethod);

export const useDeleteBillingMethod = (projectId: string) =>
  useBillingChange<void, unknown>(projectId, requests.deleteBillingMethod);

export const useStartSubscription = (projectId: string) =>
  useBillingChange(projectId, requests.startSubscriptionCheckout, { refreshesAfterFailure: true });

export const useSetSubscriptionCancellation = (projectId: string) =>
  useBillingChange(projectId, requests.setSubscriptionCancellation);

export const useChangeSubscriptionSeats = (projectId: string) =>
  useBillingChange(projectId, requests.changeSubscriptionSeats, { refreshesAfterFailure: true });
