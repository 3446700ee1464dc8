import { type QueryClient, useQuery } from '@tanstack/react-query';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import type { AiTestCaseProfile } from './ai-draft-records.ts';

const profilesKey = (projectId: string) => ['ai-testcase-drafts', 'profiles', projectId];

export const fetchAiTestCaseProfiles = (projectId: string) =>
  api.get<{ profiles: AiTestCaseProfile[] }>(`/projects/${projectId}/ai-testcase-drafts`);

/** The models that can write test cases in a project. */
export function useAiTestCaseProfiles(projectId: string) {
  return useQuery({
    queryKey: profilesKey(projectId),
    queryFn: async () => requireData((await fetchAiTestCaseProfiles(projectId)).data),
    enabled: projectId !== '',
    staleTime: 0,
    refetchOnWindowFocus: 'always',
  });
}

export const invalidateAiTestCaseProfiles = (client: QueryClient, projectId: string): Promise<void> =>
  invalidate(client, profilesKey(projectId));
