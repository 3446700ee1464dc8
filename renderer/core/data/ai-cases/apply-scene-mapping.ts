import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { RequestFailure, statusOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { designKeys } from '../designs/design-keys.ts';
import {
  fetchMappingSnapshot,
  invalidateMappingQueries,
  type MappedTestCase,
  type MappingSnapshot,
  mappingWrite,
} from '../designs/mapping.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { MappingVersion } from '../version-tokens.ts';
import { isSameValue } from '../writes/same-value.ts';
import { takeTurn } from '../writes/turns.ts';
import type { AiSceneSuggestion } from './ai-analysis-records.ts';

export type SceneMappings = {
  /** As the analysis gave it. */
  expectedVersion: MappingVersion;
  mappings: { stepId: string; designId: string }[];
};

export const applySceneMappings = (projectId: string, body: SceneMappings) =>
  api.post<{ affectedLinks: number }>(`/projects/${projectId}/ai-testcase-analysis/map-scenes/apply`, body);

type Confirmed = {
  expectedVersion: MappingVersion;
  suggestions: AiSceneSuggestion[];
  /** The test cases as they were when they were examined. */
  examined: readonly MappedTestCase[];
};

/**
 * Links steps with the designs that the user has confirmed, and ends when the screens show the links. `onOutdated` gets
 * the suggestions whose steps somebody else has changed meanwhile, or whose designs are gone; nothing is linked then.
 */
export function useApplyAiSceneMapping(
  projectId: string,
  onOutdated: (suggestions: AiSceneSuggestion[]) => void,
) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: ({ expectedVersion, suggestions, examined }: Confirmed) => {
      const mappings = suggestions.map(({ stepId, sceneId }) => ({ stepId, designId: sceneId }));
      const send = async (version: MappingVersion) =>
        requireData((await applySceneMappings(projectId, { expectedVersion: version, mappings })).data);
      return takeTurn(client, mappingWrite(projectId), async () => {
        try {
          return await send(expectedVersion);
        } catch (error) {
          if (statusOf(error) !== 409) throw error;
        }
        // That version is of the whole project; the answer was paid for, and holds where nobody has changed the steps.
        const newest = requireData((await fetchMappingSnapshot(projectId)).data);
        const outdated = await findOutdated(projectId, suggestions, examined, newest);
        if (outdated.length === 0) return send(newest.snapshotVersion);
        onOutdated(outdated);
        throw new RequestFailure('Steps changed', {
          status: 409,
          data: { messageKey: 'caseScreens.suggestionsOutdated' },
        });
      });
    },
    onSuccess: () =>
      Promise.all([
        invalidateMappingQueries(client, projectId),
        invalidate(client, testCaseKeys.all, testCaseKeys.details, designKeys.all),
      ]),
    onError: showApiErrorModal,
  });
}

async function findOutdated(
  projectId: string,
  suggestions: AiSceneSuggestion[],
  examined: readonly MappedTestCase[],
  { designs, testCases }: MappingSnapshot,
): Promise<AiSceneSuggestion[]> {
  const isLiving = (designId: string) => designs.some(({ id }) => id === designId);
  const gone = suggestions.filter(({ sceneId }) => !isLiving(sceneId));
  const stateOf = (testCase: MappedTestCase | undefined) =>
    testCase && [testCase.updatedAt, testCase.stepDesignIds];
  const now = new Map(testCases.map((testCase) => [testCase.id, testCase]));
  const groups = Map.groupBy(suggestions, ({ caseNumber, testCaseTitle }) =>
    examined.find((testCase) => testCase.caseNumber === caseNumber && testCase.title === testCaseTitle),
  );
  const found = await Promise.all(
    [...groups].map(async ([before, concerned]) => {
      const testCase = now.get(before?.id ?? '');
      if (!testCase) return concerned;
      if (isSameValue(stateOf(before), stateOf(testCase))) return [];
      const { steps } = requireData((await apiService.fetchTestCase(testCase.id, projectId)).data);
      return concerned.filter(({ stepId, stepTitle, currentScenes }) => {
        const step = steps.find(({ id }) => id === stepId);
        const idsOf = (designs: { id: string }[]) => designs.map(({ id }) => id);
        const asShown = [stepTitle ?? null, idsOf(currentScenes).filter(isLiving)];
        return !step || !isSameValue([step.title ?? null, idsOf(step.designs)], asShown);
      });
    }),
  );
  return [...gone, ...found.flat()];
}
