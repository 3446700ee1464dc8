import { useMutation, useQueryClient } from '@tanstack/react-query';
import { showApiErrorModal } from '../../errors/show-api-error-modal.tsx';
import { cancelReads, editViews, invalidate, readOutdated } from '../cached-views.ts';
import { api } from '../service-calls.ts';
import { testCaseKeys } from '../test-cases/test-case-keys.ts';
import type { MappingVersion } from '../version-tokens.ts';
import { designKeys, mappingSnapshotKeys, ruleKeys } from './design-keys.ts';
import { invalidateMappingQueries, type MappingSnapshot, writeMapping } from './mapping.ts';

/** Links only come or go: nothing that somebody else has written is lost by them. */
const nothing = () => [];

type RuleAssignment = {
  expectedVersion: MappingVersion;
  designIds: string[];
  ruleIds: string[];
  action: 'connect' | 'disconnect';
};

type TestCaseAssignment = {
  expectedVersion: MappingVersion;
  designIds: string[];
  testCaseIds: string[];
  action: 'connect';
};

export const assignDesignRules = (projectId: string, body: RuleAssignment) =>
  api.post(`/projects/${projectId}/design-rule-assignments`, body);

export const assignDesignTestCases = (projectId: string, body: TestCaseAssignment) =>
  api.post(`/projects/${projectId}/design-testcase-assignments`, body);

/** Links rules to designs, or takes the links away. */
export function useAssignDesignRules(projectId: string) {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (body: RuleAssignment) =>
      writeMapping(client, projectId, body.expectedVersion, nothing, (expectedVersion) =>
        assignDesignRules(projectId, { ...body, expectedVersion }),
      ),
    onError: showApiErrorModal,
    onSettled: () => {
      void invalidateMappingQueries(client, projectId);
      void invalidate(client, designKeys.lists(projectId), designKeys.all, ruleKeys.all);
    },
  });
}

/** The mapping with these test cases linked to each of the designs; links that are there already stay. */
function withLinks(mapping: MappingSnapshot, designIds: string[], testCaseIds: string[]): MappingSnapshot {
  const testCases = mapping.testCases.map((testCase) => {
    if (!testCaseIds.includes(testCase.id)) return testCase;
    const added = designIds.filter((id) => !testCase.designIds.includes(id));
    return { ...testCase, designIds: [...testCase.designIds, ...added] };
  });
  return { ...mapping, testCases };
}

export function useAssignDesignTestCases(projectId: string) {
  const client = useQueryClient();
  const snapshots = mappingSnapshotKeys.project(projectId);
  return useMutation({
    mutationFn: (body: TestCaseAssignment) =>
      writeMapping(client, projectId, body.expectedVersion, nothing, (expectedVersion) =>
        assignDesignTestCases(projectId, { ...body, expectedVersion }),
      ),
    onMutate: () => cancelReads(client, snapshots),
    onSuccess: (_reply, { designIds, testCaseIds }) => {
      editViews<MappingSnapshot>(client, snapshots, (mapping) => withLinks(mapping, designIds, testCaseIds));
      void readOutdated(client, snapshots);
      void invalidate(client, designKeys.all, testCaseKeys.details);
    },
    onError: (error) => {
      showApiErrorModal(error);
      void invalidateMappingQueries(client, projectId);
    },
  });
}
