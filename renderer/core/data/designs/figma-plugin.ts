import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import { designKeys } from './design-keys.ts';
import { invalidateMappingQueries } from './mapping.ts';

export type FigmaPluginStatus =
  'ISSUED' | 'CLAIMED' | 'UPLOADING' | 'COMPLETED' | 'PARTIAL' | 'FAILED' | 'EXPIRED' | 'REVOKED';

/** A one-time code by which the design tool's plug-in finds a project, and the upload that follows. */
export type FigmaPluginPairing = {
  id: string;
  code: string;
  status: FigmaPluginStatus;
  expiresAt: string;
  sessionExpiresAt?: string;
  batch?: {
    totalCount?: number;
    completedCount?: number;
    failedCount?: number;
    fileName: string;
    pageName: string;
  };
};

export const REVOCABLE_PAIRING_STATUSES: readonly FigmaPluginStatus[] = [
  'ISSUED',
  'CLAIMED',
  'UPLOADING',
  'PARTIAL',
  'FAILED',
];
export const TERMINAL_PAIRING_STATUSES: readonly FigmaPluginStatus[] = ['COMPLETED', 'EXPIRED', 'REVOKED'];

export const figmaPluginKeys = {
  pairing: (projectId: string, pairingId: string) => ['figma-plugin', 'pairing', projectId, pairingId],
};

const path = (projectId: string) => `/projects/${projectId}/figma-plugin/pairings`;

export const createFigmaPluginPairing = async (projectId: string) =>
  requireData((await api.post<FigmaPluginPairing>(path(projectId))).data);

export const fetchFigmaPluginPairing = async (projectId: string, pairingId: string) =>
  requireData((await api.get<FigmaPluginPairing>(`${path(projectId)}/${pairingId}`)).data);

export const revokeFigmaPluginPairing = (projectId: string, pairingId: string) =>
  api.delete(`${path(projectId)}/${pairingId}`);

export function useCreateFigmaPluginPairing(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: () => createFigmaPluginPairing(projectId),
    onSuccess: (pairing) => client.setQueryData(figmaPluginKeys.pairing(projectId, pairing.id), pairing),
    onError: showApiErrorModal,
  });
}

function isOver({ status, sessionExpiresAt }: FigmaPluginPairing): boolean {
  const hasRunOut = sessionExpiresAt !== undefined && Date.parse(sessionExpiresAt) <= serviceNow();
  return hasRunOut || TERMINAL_PAIRING_STATUSES.includes(status);
}

/** Follows a pairing until it has ended; designs that arrive on the way show at once. */
export function useFigmaPluginPairing(projectId: string, pairingId: string) {
  const client = useQueryClient();
  const queryKey = figmaPluginKeys.pairing(projectId, pairingId);
  return useQuery({
    queryKey,
    queryFn: async () => {
      const pairing = await fetchFigmaPluginPairing(projectId, pairingId);
      const seen = client.getQueryData<FigmaPluginPairing>(queryKey)?.batch?.completedCount ?? 0;
      if ((pairing.batch?.completedCount ?? 0) > seen) {
        void invalidateMappingQueries(client, projectId);
        void invalidate(client, designKeys.lists(projectId));
      }
      return pairing;
    },
    enabled: projectId !== '' && pairingId !== '',
    refetchInterval: ({ state }) => (state.data && isOver(state.data) ? false : 2000),
    // The user is in the design tool meanwhile.
    refetchIntervalInBackground: true,
  });
}

export function useRevokeFigmaPluginPairing(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (pairingId: string) => revokeFigmaPluginPairing(projectId, pairingId),
    onSuccess: (_reply, pairingId) =>
      client.removeQueries({ queryKey: figmaPluginKeys.pairing(projectId, pairingId) }),
    onError: showApiErrorModal,
  });
}
