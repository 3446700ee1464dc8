import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import type { DesignGraphVersion } from '../version-tokens.ts';
import { runWithExpectedVersion } from './design-graph.ts';
import { aiDesignConnectionModelsKey } from './design-keys.ts';
import { invalidateMappingQueries } from './mapping.ts';

export const aiConnectionFormSchema = z.object({
  model: z.string().trim().min(1),
  prompt: z.string().trim().max(2000),
});

type AiConnectionModels = {
  models: { id: string; name: string; provider: string }[];
  defaultModel?: string;
};

type AiConnectionRequest = {
  /** The designs on show, at least two. */
  designIds: string[];
  model: string;
  /** Empty while no graph has been read. */
  expectedVersion: DesignGraphVersion | '';
  /** What the user asks the model to mind; left out when blank. */
  prompt?: string;
};

export const fetchAiDesignConnectionModels = (projectId: string) =>
  api.get<AiConnectionModels>(`/projects/${projectId}/ai-design-connections`);

export const generateAiDesignConnections = (projectId: string, body: AiConnectionRequest) =>
  api.post<{ createdCount: number }>(`/projects/${projectId}/ai-design-connections`, body);

export function useAiDesignConnectionModels(projectId: string, enabled: boolean) {
  return useQuery({
    queryKey: aiDesignConnectionModelsKey(projectId),
    queryFn: async () => requireData((await fetchAiDesignConnectionModels(projectId)).data),
    enabled: enabled && projectId !== '',
    staleTime: 5 * 60_000,
  });
}

/** Lets a model add connections between designs; those that exist stay as they are. */
export function useGenerateAiDesignConnections(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (request: AiConnectionRequest) =>
      runWithExpectedVersion(client, projectId, {
        expectedVersion: request.expectedVersion as DesignGraphVersion,
        execute: async (expectedVersion) =>
          requireData((await generateAiDesignConnections(projectId, { ...request, expectedVersion })).data),
      }),
    onError: showApiErrorModal,
    onSettled: () => void invalidateMappingQueries(client, projectId),
  });
}
