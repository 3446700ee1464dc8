import { type DesignTagFilter, designTagFilterSchema } from './design-tag-filter.ts';

export const projectTagsKey = (projectId: string) => ['project-tags', projectId];

export const designKeys = {
  all: ['design'],
  detail: (designId: string, projectId: string) => ['design', designId, projectId],
  lists: (projectId: string) => ['designs', projectId],
};

export const ruleKeys = { all: ['rules'], groups: ['rulegroups'] };

/** Filters that mean the same share one cache entry; an empty filter adds nothing to the key. */
function withFilter(prefix: string[], filter?: DesignTagFilter) {
  const normalised = designTagFilterSchema.parse(filter ?? {});
  return normalised.tagIds.length > 0 || normalised.search ? [...prefix, normalised] : prefix;
}

export const mappingSnapshotKeys = {
  all: ['mapping-snapshot'],
  project: (projectId: string) => ['mapping-snapshot', projectId],
};

export const mappingSnapshotKey = (projectId: string, filter?: DesignTagFilter) =>
  withFilter(mappingSnapshotKeys.project(projectId), filter);

export const designGraphSnapshotKeys = {
  all: ['design-graph-snapshot'],
  project: (projectId: string) => ['design-graph-snapshot', projectId],
};

export const designGraphSnapshotKey = (projectId: string, filter?: DesignTagFilter) =>
  withFilter(designGraphSnapshotKeys.project(projectId), filter);

export const designGraphMutationKey = (projectId: string) => ['design-graph-mutation', projectId];

/** Unfinished changes of a project's designs, of whatever kind. */
export const designChangesKey = (projectId: string) => ['design-change', projectId];
export const designLayoutMutationKey = (projectId: string) => [...designChangesKey(projectId), 'layout'];

export const aiDesignConnectionModelsKey = (projectId: string) => ['ai-design-connection-models', projectId];
