import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { isAxiosError } from 'axios';
import { requireData } from '../../transport/require-data.ts';
import { apiService } from '../api-service.ts';
import { invalidate } from '../cached-views.ts';
import { designKeys, mappingSnapshotKey } from '../designs/design-keys.ts';
import { fetchMappingSnapshot, invalidateMappingQueries } from '../designs/mapping.ts';
import type { HierarchyVersion, MappingVersion } from '../version-tokens.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';

/** The version of the snapshot that a screen showed when it asked for a deletion. */
export type TreeVersion =
  | { expectedVersion: HierarchyVersion; versionScope?: undefined }
  | { expectedVersion: MappingVersion; versionScope: 'mapping' };

/** Deletions and moves go to the service one after another, as each outdates the version of the next. */
export const hierarchyWriteScope = (projectId: string) => ({ id: `testcase-hierarchy:${projectId}` });

const outdatedByUs = new WeakMap<QueryClient, Set<string>>();

/** Versions count for their own project only. */
const entryOf = (projectId: string, version: string) => `${projectId} ${version}`;

/** Remembers that this page itself has just moved the project's snapshots on. */
export function noteHierarchyWrite(client: QueryClient, projectId: string): void {
  const ours = outdatedByUs.get(client) ?? new Set();
  outdatedByUs.set(client, ours);
  for (const queryKey of [testCaseKeys.hierarchy(projectId), mappingSnapshotKey(projectId)]) {
    const version = client.getQueryData<{ snapshotVersion: string }>(queryKey)?.snapshotVersion;
    if (version) ours.add(entryOf(projectId, version));
  }
}

/**
 * Has the project read again after a write has failed: what it was based on may be outdated, and every further write
 * would be refused as well; and the write has ended the readings that were under way. Only after a conflict is there something to wait for, as a service that is down
 * would hold up the writes that follow.
 */
export async function readAfterFailure(
  client: QueryClient,
  projectId: string,
  error: unknown,
): Promise<void> {
  const reading = Promise.all([
    invalidate(client, testCaseKeys.all, testCaseSectionKeys.lists(projectId)),
    invalidateMappingQueries(client, projectId),
  ]);
  if (isAxiosError(error) && error.response?.status === 409) await reading;
}

/**
 * The version that a write sends when its turn comes: the one it was asked for with, or the newest if only our
 * own writes came between. A version that somebody else outdated is sent as it is, for the service to refuse.
 */
export async function versionToSend<Asked extends TreeVersion>(
  client: QueryClient,
  projectId: string,
  { expectedVersion, versionScope }: Asked,
): Promise<Asked['expectedVersion']> {
  const isOutdatedByUs = (version: string) =>
    outdatedByUs.get(client)?.has(entryOf(projectId, version)) ?? false;
  if (!isOutdatedByUs(expectedVersion)) return expectedVersion;

  const isMapping = versionScope === 'mapping';
  const queryKey = isMapping ? mappingSnapshotKey(projectId) : testCaseKeys.hierarchy(projectId);
  const cached = client.getQueryData<{ snapshotVersion: Asked['expectedVersion'] }>(queryKey);
  if (cached && !isOutdatedByUs(cached.snapshotVersion)) return cached.snapshotVersion;
  // The snapshot is being read again, or a later change on screen has ended that reading.
  const reply = isMapping
    ? await fetchMappingSnapshot(projectId)
    : await apiService.fetchTestCaseEditorSnapshot(projectId);
  return requireData(reply.data).snapshotVersion;
}

/**
 * Has everything that shows test cases read again. In a quick series only the last write reads the snapshots:
 * an earlier reading would not know the later changes and take them off the screen for a moment.
 */
export function refreshAfterWrite(client: QueryClient, projectId: string, ...others: QueryKey[]): void {
  void invalidate(client, designKeys.all, testCaseSectionKeys.lists(projectId), ...others);
  if (client.isMutating({ mutationKey: testCaseKeys.writes }) > 1) return;
  void invalidate(client, testCaseKeys.all);
  // Of every project, as the writes before may have been in another one.
  void invalidateMappingQueries(client);
}
