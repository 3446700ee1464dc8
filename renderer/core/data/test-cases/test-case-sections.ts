import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { inOneForm } from '../../language/one-form.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { designKeys } from '../designs/design-keys.ts';
import { useRepeatableCreate } from '../repeatable-create.ts';
import { shapes } from '../reply-shapes.ts';
import { api } from '../service-calls.ts';
import type { UpdatedAt } from '../version-tokens.ts';
import { createRecord, readNewVersion } from '../writes/record-writes.ts';
import { showChange, takeBackChange } from '../writes/shown-change.ts';
import { afterWrites } from '../writes/turns.ts';
import {
  beginTreeWrite,
  endTreeWrite,
  readAfterFailure,
  recallTree,
  refreshAfterWrite,
  type Tree,
  type TreeVersion,
  treeWrite,
  writeTree,
} from './hierarchy-writes.ts';
import { behind, moveSection } from './moves.ts';
import { readOutDeletion } from './read-out.ts';
import { descendantSectionIds } from './section-tree.ts';
import { tellRefusedChange } from './tell-refused-change.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';
import type { SectionCreateInput, SectionMoveRequest, TestCaseSection } from './test-case-records.ts';
import type { SectionListParams } from './test-case-requests.ts';
import { editSections, editTree, removeSection, testCaseViews } from './test-case-views.ts';

type SectionUpdatePayload = Partial<Pick<TestCaseSection, 'title' | 'description' | 'parentSectionId'>> & {
  expectedUpdatedAt: UpdatedAt;
};

export const fetchTestCaseSection = (id: string, projectId: string) =>
  api.get<TestCaseSection>(`/testcasesections/${id}`, { projectId }, { shape: shapes.titled });

export const updateTestCaseSection = (id: string, body: SectionUpdatePayload & { projectId: string }) =>
  api.patch<TestCaseSection>(`/testcasesections/${id}`, body, undefined, { shape: shapes.titled });

export const deleteTestCaseSection = (
  id: string,
  projectId: string,
  expectedVersion: TreeVersion['expectedVersion'],
  versionScope?: 'mapping',
) => api.delete(`/testcasesections/${id}`, { projectId, expectedVersion, versionScope });

export const reorderTestCaseSections = (request: SectionMoveRequest) =>
  api.post('/testcasesections/reorder', request);

/** One page of a project's sections. Spaces around the search text don't matter. */
export function useTestCaseSections({ projectId, page = 1, size = 20, search = '' }: SectionListParams) {
  const term = inOneForm(search.trim());
  return useQuery({
    queryKey: testCaseSectionKeys.list(projectId, { page, size, search: term }),
    queryFn: afterWrites({ group: projectId }, async () =>
      requireData((await apiService.fetchTestCaseSections({ projectId, page, size, search: term })).data),
    ),
    enabled: projectId !== '',
  });
}

export function useTestCaseSection(id: string | null, projectId: string) {
  return useQuery({
    queryKey: testCaseSectionKeys.detail(id ?? '', projectId),
    queryFn: afterWrites({ group: projectId, recordId: id ?? undefined }, async () => {
      if (!id || !projectId) throw new Error('TestCaseSection and Project IDs are required');
      return requireData((await fetchTestCaseSection(id, projectId)).data);
    }),
    enabled: Boolean(id && projectId),
  });
}

export function useCreateTestCaseSection() {
  const client = useQueryClient();
  const creation = useRepeatableCreate();
  return useMutation({
    mutationFn: (input: SectionCreateInput) =>
      createRecord(client, treeWrite(input.projectId), () =>
        creation.send(input, async (body) =>
          requireData((await apiService.createTestCaseSection(body)).data),
        ),
      ),
    onMutate: ({ projectId }) => beginTreeWrite(client, projectId),
    onSuccess: (section, { projectId }) => {
      editSections(client, projectId, (sections) =>
        // A create that is sent again because its reply was lost may already be listed.
        sections.some(({ id }) => id === section.id) ? sections : [...sections, behind(sections, section)],
      );
      endTreeWrite(client, projectId);
    },
    onError: (error, { projectId }) => {
      showApiErrorModal(error);
      refreshAfterWrite(client, projectId);
    },
  });
}

/** Deletes a section with all below it, the test cases included. */
export function useDeleteTestCaseSection(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseKeys.writes,
    mutationFn: ({ id, ...seen }: { id: string } & TreeVersion) =>
      writeTree(client, projectId, seen, contentsOf(id), (version) =>
        deleteTestCaseSection(id, projectId, version, seen.versionScope),
      ),
    onMutate: async ({ id }) => {
      await beginTreeWrite(client, projectId, testCaseKeys.all);
      readOutDeletion(client, projectId, id);
      return showChange(client, testCaseViews(projectId), () => removeSection(client, projectId, id));
    },
    onSuccess: () => endTreeWrite(client, projectId, designKeys.all, testCaseKeys.details),
    onError: (error, { id }, context) => {
      takeBackChange(client, context);
      tellRefusedChange(client, projectId, id, error);
      return readAfterFailure(client, projectId, error);
    },
  });
}

/** The section with everything that goes with it. */
const contentsOf = (id: string) => (tree: Tree) => {
  const ids = new Set<string | null>(descendantSectionIds(tree.sections, id));
  return [
    ...tree.sections.filter((section) => ids.has(section.id)),
    ...tree.testCases.filter((testCase) => ids.has(testCase.testCaseSectionId)),
  ];
};

/** Moves a section among its siblings, like `useMoveTestCase`. */
export function useReorderTestCaseSections(projectId = '') {
  const client = useQueryClient();
  return useMutation({
    mutationKey: testCaseSectionKeys.moves(projectId),
    mutationFn: (request: SectionMoveRequest) => {
      const { projectId, movedId } = request;
      const moved = ({ sections }: Tree) => sections.filter(({ id }) => id === movedId);
      const { snapshots } = recallTree(client, projectId, request.expectedVersion);
      const known = snapshots.flatMap(({ sections }) => sections);
      return writeTree(client, projectId, request, moved, async (expectedVersion) => {
        const reply = await reorderTestCaseSections({ ...request, expectedVersion });
        await readNewVersion(client, known, movedId, () => fetchTestCaseSection(movedId, projectId));
        return reply;
      });
    },
    onMutate: (request) => beginTreeWrite(client, request.projectId),
    onSuccess: (_reply, request) => {
      editTree(client, request.projectId, (tree) => moveSection(tree, request));
      endTreeWrite(client, request.projectId);
    },
    onError: (error, request) => {
      tellRefusedChange(client, request.projectId, request.movedId, error);
      return readAfterFailure(client, request.projectId, error);
    },
  });
}
