import { type QueryState, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { z } from 'zod';
import { type Language, ScopeId } from '../../../shared/contracts/primitives.ts';
import { invalidate } from '../../core/data/cached-views.ts';
import { api } from '../../core/data/service-calls.ts';
import { testCaseKeys } from '../../core/data/test-cases/test-case-keys.ts';

const TestCaseScript = z.object({
  version: z.int().positive(),
  definition: z.json(),
  /** False once the test case or its environment has changed since. */
  current: z.boolean(),
});
export type TestCaseScript = z.infer<typeof TestCaseScript>;

/** The scripts that the service keeps for a test case; the one for the web belongs to one environment. */
export const TestCaseCode = z.object({
  web: TestCaseScript.nullable(),
  mobile: z.array(TestCaseScript.extend({ platform: z.enum(['android', 'ios']) })),
  mobileRefreshing: z.boolean(),
  environments: z.array(z.object({ id: ScopeId, name: z.string() })),
  environmentId: ScopeId.nullable(),
  canGenerate: z.boolean(),
  /** How far the last generation of the web script has come. */
  generation: z.enum(['GENERATING', 'NEEDS_INPUT', 'FAILED']).nullable(),
});
export type TestCaseCode = z.infer<typeof TestCaseCode>;

const codePath = (testCaseId: string) => `/testcases/${encodeURIComponent(testCaseId)}/code`;

/** Without an environment the service picks one. */
export function useTestCaseCode(projectId: string, testCaseId: string, environmentId: string | undefined) {
  return useQuery({
    queryKey: [...testCaseKeys.code(projectId, testCaseId), environmentId],
    queryFn: async ({ signal }) => {
      const { data } = await api.get(codePath(testCaseId), { projectId, environmentId }, { signal });
      return TestCaseCode.parse(data);
    },
    // The HTTP client has already tried again.
    retry: false,
    refetchInterval: ({ state }) => (awaitsNews(state) ? 4000 : false),
  });
}

/** Whether the service is at work on a script, or may begin by itself soon after a change. */
function awaitsNews({ status, data, dataUpdateCount }: QueryState<TestCaseCode>): boolean {
  if (status !== 'success' || !data) return false;
  const mayBegin = data.canGenerate && !data.web?.current && data.generation === null && dataUpdateCount < 4;
  return data.mobileRefreshing || data.generation === 'GENERATING' || mayBegin;
}

/** Has the web script written anew; what comes of it is read like everything else. */
export function useGenerateTestCaseCode(projectId: string, testCaseId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (choice: { environmentId: string; locale: Language }) =>
      api.post(codePath(testCaseId), { ...choice, projectId }),
    onSuccess: () =>
      invalidate(client, testCaseKeys.code(projectId, testCaseId), ['web-execution', projectId]),
  });
}
