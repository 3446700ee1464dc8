import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';
import type {
  AiAnalysisSelection,
  AiCoverageResult,
  AiQaResult,
  AiSceneMappingResult,
} from './ai-analysis-records.ts';
import { readChoicesAnew } from './read-choices-anew.ts';
import { useAbortOnUnmount } from './use-abort-on-unmount.ts';

/** A question to the model about test cases that exist; the answer changes nothing by itself. */
const analysis =
  <Result>(action: 'map-scenes' | 'analyze-coverage' | 'qa-analysis') =>
  (projectId: string, selection: AiAnalysisSelection, signal: AbortSignal) =>
    api.post<Result>(`/projects/${projectId}/ai-testcase-analysis`, { ...selection, action }, { signal });

export const requestMapScenes = analysis<AiSceneMappingResult>('map-scenes');
export const requestCoverageAnalysis = analysis<AiCoverageResult>('analyze-coverage');
export const requestQaAnalysis = analysis<AiQaResult>('qa-analysis');

function useAnalysis<Result>(projectId: string, request: ReturnType<typeof analysis<Result>>) {
  const client = useQueryClient();
  const withSignal = useAbortOnUnmount();
  return useMutation({
    mutationFn: (selection: AiAnalysisSelection) =>
      withSignal(async (signal) => requireData((await request(projectId, selection, signal)).data)),
    onError: (error) => {
      readChoicesAnew(client, projectId, error);
      showApiErrorModal(error);
    },
  });
}

export const useMapScenesAnalysis = (projectId: string) => useAnalysis(projectId, requestMapScenes);
export const useCoverageAnalysis = (projectId: string) => useAnalysis(projectId, requestCoverageAnalysis);
export const useQaAnalysis = (projectId: string) => useAnalysis(projectId, requestQaAnalysis);
