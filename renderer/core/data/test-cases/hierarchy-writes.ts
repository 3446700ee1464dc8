import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { statusOf } from '../../transport/request-failure.ts';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { cancelReads, invalidate, readOutdated } from '../cached-views.ts';
import { designKeys, mappingSnapshotKeys } from '../designs/design-keys.ts';
import { invalidateMappingQueries, type MappingSnapshot, mappingFamily } from '../designs/mapping.ts';
import type { HierarchyVersion, MappingVersion } from '../version-tokens.ts';
import { recallShown, rememberShown } from '../writes/shown-snapshots.ts';
import { takeTurn } from '../writes/turns.ts';
import { writeAsSeen } from '../writes/write-as-seen.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';
import type { TestCase, TestCaseHierarchySnapshot, TestCaseSection } from './test-case-records.ts';

/** The version of the snapshot that a screen showed when it asked for a deletion. */
export type TreeVersion =
  | { expectedVersion: HierarchyVersion; versionScope?: undefined }
  | { expectedVersion: MappingVersion; versionScope: 'mapping' };

export type Tree = { sections: TestCaseSection[]; testCases: TestCase[] };

const snapshotsOf = (projectId: string) => [
  testCaseKeys.hierarchy(projectId),
  mappingSnapshotKeys.project(projectId),
];

/** What every write of a project's tree touches. */
export const treeWrite = (projectId: string) => ({
  group: projectId,
  outdates: snapshotsOf(projectId),
});

/**
 * Begins a write of the tree: remembers what is on screen, and ends earlier readings, whose answers would undo the
 * change there.
 */
export async function beginTreeWrite(
  client: QueryClient,
  projectId: string,
  ...others: QueryKey[]
): Promise<void> {
  rememberShown(client, snapshotsOf(projectId));
  await cancelReads(client, ...snapshotsOf(projectId), ...others);
}

/** What the user saw of the tree when a write was asked for. */
export const recallTree = (client: QueryClient, projectId: string, version: HierarchyVersion) =>
  recallShown<TestCaseHierarchySnapshot>(client, testCaseKeys.hierarchy(projectId), version);

/**
 * Sends a deletion or a move, which the service accepts only with the newest version of the tree. `concerned` names
 * the records that the user has to have seen as they are now.
 */
export function writeTree<Result, Seen extends TreeVersion>(
  client: QueryClient,
  projectId: string,
  { expectedVersion, versionScope }: Seen,
  concerned: (tree: Tree) => (TestCase | TestCaseSection)[],
  send: (version: Seen['expectedVersion']) => Promise<Result>,
): Promise<Result> {
  if (versionScope === 'mapping') {
    const family = mappingFamily(client, projectId);
    const seen = recallShown<MappingSnapshot>(client, family.key, expectedVersion);
    return takeTurn(client, treeWrite(projectId), () =>
      writeAsSeen(client, family, {
        seen,
        concerned: ({ testCaseSections, testCases }) => concerned({ sections: testCaseSections, testCases }),
        send,
      }),
    );
  }
  const family = {
    key: testCaseKeys.hierarchy(projectId),
    read: async () => requireData((await apiService.fetchTestCaseEditorSnapshot(projectId)).data),
  };
  const seen = recallTree(client, projectId, expectedVersion);
  return takeTurn(client, treeWrite(projectId), () => writeAsSeen(client, family, { seen, concerned, send }));
}

/**
 * Has the project read again after a failed write: its data may be outdated, so that further writes would be refused
 * as well, and the write has ended the readings that were under way. Only after a conflict does the caller wait for
 * the new data, as a service that is down would hold up the writes that follow.
 */
export async function readAfterFailure(
  client: QueryClient,
  projectId: string,
  error: unknown,
): Promise<void> {
  const reading = Promise.all([
    invalidate(client, testCaseKeys.all, testCaseKeys.details, testCaseSectionKeys.lists(projectId)),
    invalidateMappingQueries(client, projectId),
  ]);
  if (statusOf(error) === 409) await reading;
}

/**
 * Ends a write whose reply every view of the tree has taken in. `others` are small and read again; of the snapshots only
 * what the write has interrupted.
 */
export function endTreeWrite(client: QueryClient, projectId: string, ...others: QueryKey[]): void {
  void invalidate(client, testCaseKeys.lists(projectId), testCaseSectionKeys.lists(projectId), ...others);
  void readOutdated(client, testCaseKeys.all, mappingSnapshotKeys.project(projectId));
}

/**
 * Has everything that shows test cases read again, where no reply tells what has become of them. After several quick
 * writes the reading waits for the last of them.
 */
export function refreshAfterWrite(client: QueryClient, projectId: string, ...others: QueryKey[]): void {
  void invalidate(client, designKeys.all, testCaseSectionKeys.lists(projectId), testCaseKeys.all, ...others);
  void invalidateMappingQueries(client, projectId);
}
