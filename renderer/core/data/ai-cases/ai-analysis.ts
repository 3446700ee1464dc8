import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { invalidate } from '../cached-views.ts';
import { designKeys } from '../designs/design-keys.ts';
import { invalidateMappingQueries, mappingWrite } from '../designs/mapping.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { MappingVersion } from '../version-tokens.ts';
import { takeTurn } from '../writes/turns.ts';
import type {
  AiAnalysisSelection,
  AiCoverageResult,
  AiQaResult,
  AiSceneMappingResult,
} from './ai-analysis-records.ts';
import { AI_REQUEST_TIMEOUT } from './request-drafts.ts';
import { useAbortOnUnmount } from './use-abort-on-unmount.ts';

/** A question to the model about test cases that exist; the answer changes nothing by itself. */
const analysis =
  <Result>(action: 'map-scenes' | 'analyze-coverage' | 'qa-analysis') =>
  (projectId: string, selection: AiAnalysisSelection, signal: AbortSignal) =>
    api.post<Result>(
      `/projects/${projectId}/ai-testcase-analysis`,
      { ...selection, action },
      { timeout: AI_REQUEST_TIMEOUT, signal },
    );

export const requestMapScenes = analysis<AiSceneMappingResult>('map-scenes');
export const requestCoverageAnalysis = analysis<AiCoverageResult>('analyze-coverage');
export const requestQaAnalysis = analysis<AiQaResult>('qa-analysis');

function useAnalysis<Result>(projectId: string, request: ReturnType<typeof analysis<Result>>) {
  const withSignal = useAbortOnUnmount();
  return useMutation({
    mutationFn: (selection: AiAnalysisSelection) =>
      withSignal(async (signal) => requireData((await request(projectId, selection, signal)).data)),
    onError: showApiErrorModal,
  });
}

export const useMapScenesAnalysis = (projectId: string) => useAnalysis(projectId, requestMapScenes);
export const useCoverageAnalysis = (projectId: string) => useAnalysis(projectId, requestCoverageAnalysis);
export const useQaAnalysis = (projectId: string) => useAnalysis(projectId, requestQaAnalysis);

export type SceneMappings = {
  /** As the analysis gave it. */
  expectedVersion: MappingVersion;
  mappings: { stepId: string; designId: string }[];
};

export const applySceneMappings = (projectId: string, body: SceneMappings) =>
  api.post<{ affectedLinks: number }>(`/projects/${projectId}/ai-testcase-analysis/map-scenes/apply`, body, {
    timeout: 30_000,
  });

/** Links steps with the designs that the user has confirmed, and ends when the screens show the links. */
export function useApplyAiSceneMapping(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (body: SceneMappings) =>
      takeTurn(client, mappingWrite(projectId), async () =>
        requireData((await applySceneMappings(projectId, body)).data),
      ),
    onSuccess: () =>
      Promise.all([
        invalidateMappingQueries(client, projectId),
        invalidate(client, testCaseKeys.all, testCaseKeys.details, designKeys.all),
      ]),
    onError: showApiErrorModal,
  });
}
