import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { invalidateMappingQueries } from '../designs/mapping.ts';
import { sendLivingDesigns } from '../designs/send-living-designs.ts';
import { api } from '../service-calls.ts';
import { beginTreeWrite, readAfterFailure, writeTree } from '../test-cases/hierarchy-writes.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { TestCaseHierarchySnapshot } from '../test-cases/test-case-records.ts';
import { getHierarchy } from '../test-cases/test-case-views.ts';
import type { HierarchyVersion } from '../version-tokens.ts';
import type { AiTestCaseDraft, AiTestCaseDraftStep } from './ai-draft-records.ts';
import { DraftApplications } from './draft-applications.ts';

export type AiTestCaseDraftApplyRequest = {
  expectedVersion: HierarchyVersion;
  testCaseSectionId: string | null;
  drafts: {
    title: string;
    description: string | null;
    steps: Omit<AiTestCaseDraftStep, 'id'>[];
  }[];
};

export const applyAiTestCaseDrafts = (projectId: string, body: AiTestCaseDraftApplyRequest) =>
  api.post<{ createdCount: number }>(`/projects/${projectId}/ai-testcase-drafts/apply`, body);

type Application = {
  expectedVersion: HierarchyVersion;
  testCaseSectionId: string | null;
  drafts: AiTestCaseDraft[];
};

/** Makes test cases of drafts, each once, and answers with the drafts that are stored. */
export function useApplyAiTestCaseDrafts(projectId: string) {
  const client = useQueryClient();
  const [applications] = useState(() => new DraftApplications(() => readTree(projectId)));

  const apply = ({ expectedVersion, testCaseSectionId, drafts }: Application) =>
    writeTree(client, projectId, { expectedVersion }, nothing, (version) => {
      const known = getHierarchy(client, projectId)?.testCases ?? [];
      const attempt = { drafts, knownIds: new Set(known.map(({ id }) => id)) };
      const designIds = drafts.flatMap(({ steps }) => steps.flatMap(({ sceneId }) => sceneId ?? []));
      return applications.send(attempt, version, (expectedVersion) =>
        sendLivingDesigns(projectId, designIds, async (isLiving) => {
          const applied = drafts.map((draft) => toApplied(draft, isLiving));
          const body = { expectedVersion, testCaseSectionId, drafts: applied };
          return requireData((await applyAiTestCaseDrafts(projectId, body)).data).createdCount;
        }),
      );
    });

  return useMutation({
    mutationFn: apply,
    onMutate: () => beginTreeWrite(client, projectId),
    onSuccess: () =>
      Promise.all([invalidate(client, testCaseKeys.all), invalidateMappingQueries(client, projectId)]),
    onError: (error) => {
      showApiErrorModal(error);
      return readAfterFailure(client, projectId, error);
    },
  });
}

/** New test cases overwrite nothing that somebody else has written. */
const nothing = () => [];

const readTree = async (projectId: string): Promise<TestCaseHierarchySnapshot> =>
  requireData((await apiService.fetchTestCaseEditorSnapshot(projectId)).data);

const textOrNull = (text: string | null | undefined) => text?.trim() || null;

function toApplied(
  { title, description, steps }: AiTestCaseDraft,
  isLiving: (designId: string) => boolean,
): AiTestCaseDraftApplyRequest['drafts'][number] {
  return {
    title: title.trim(),
    description: textOrNull(description),
    steps: steps.map(({ id: _, title, sceneId, ...step }) => ({
      ...step,
      title: textOrNull(title),
      sceneId: sceneId && isLiving(sceneId) ? sceneId : null,
    })),
  };
}
