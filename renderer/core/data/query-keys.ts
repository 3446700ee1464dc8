import { type DesignTagFilter, designTagFilterSchema } from './design-tag-filter.ts';
import type { DesktopScope } from './desktop-scope.ts';

/**
 * The keys of the query cache. Their shapes are a contract: a change refreshes every view whose key begins with
 * the given elements, so an element may be added at the end of a key but never moved.
 */

export const desktopQueryKeys = {
  all: ['desktop-workspace'],
  root: (scope: DesktopScope) => ['desktop-workspace', scope.serverUrl, scope.userId],
  project: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.root(scope),
    'project',
    projectId,
  ],
  projectDetail: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'detail',
  ],
  projectNavigation: (scope: DesktopScope) => [...desktopQueryKeys.root(scope), 'projects', 'navigation'],
  invitations: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'invitations',
  ],
  dashboard: (scope: DesktopScope, projectId: string) => [
    ...desktopQueryKeys.project(scope, projectId),
    'dashboard',
  ],
};

export const currentUserKey = ['users', 'me'];
export const accountDeletionKey = ['account', 'deletion'];

export const projectKeys = {
  all: ['projects'],
  detail: (projectId: string) => ['projects', projectId],
};

export const projectDeletionKey = ['project-deletion'];

export const projectMemberKeys = {
  all: ['projectMembers'],
  list: (projectId: string) => ['projectMembers', 'list', projectId],
};

export const projectTagsKey = (projectId: string) => ['project-tags', projectId];

export const designKeys = {
  all: ['design'],
  detail: (designId: string, projectId: string) => ['design', designId, projectId],
  lists: (projectId: string) => ['designs', projectId],
};

export const ruleKeys = { all: ['rules'], groups: ['rulegroups'] };

/** Filters that mean the same share one entry; the one that lets everything through adds no element. */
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

export const aiDesignConnectionModelsKey = (projectId: string) => ['ai-design-connection-models', projectId];

export const testCaseKeys = {
  /** Hierarchy snapshots, lists and the milestones of test cases, of every project. */
  all: ['testcases'],
  hierarchy: (projectId: string) => ['testcases', 'editor-snapshot', projectId],
  milestones: (testCaseId: string, projectId: string, page: number, size: number) => [
    'testcases',
    testCaseId,
    projectId,
    'milestones',
    page,
    size,
  ],
  details: ['testcase'],
  /** One test case under whatever project it was read. */
  anyDetail: (testCaseId: string) => ['testcase', testCaseId],
  detail: (testCaseId: string, projectId: string) => ['testcase', testCaseId, projectId],
  /** Mutations that show their change before the service has answered. */
  writes: ['testcase-write'],
  moves: (projectId: string) => ['testcase-move', projectId],
};

export const testCaseSectionKeys = {
  lists: (projectId: string) => ['testcasesections', projectId],
  list: (projectId: string, params: { page: number; size: number; search: string }) => [
    'testcasesections',
    projectId,
    params,
  ],
  /** One section under whatever project it was read. */
  anyDetail: (sectionId: string) => ['testcasesection', sectionId],
  detail: (sectionId: string, projectId: string) => ['testcasesection', sectionId, projectId],
  moves: (projectId: string) => ['testcasesection-move', projectId],
};

export const milestoneKeys = {
  /** Lists, counts and statistics, of every project. */
  all: ['milestones'],
  project: (projectId: string) => ['milestones', projectId],
  list: (projectId: string, page: number, size: number, filters?: object) => [
    'milestones',
    projectId,
    page,
    size,
    filters,
  ],
  infinite: (projectId: string, openOnly: boolean) => ['milestones', projectId, 'infinite', { openOnly }],
  stats: (milestoneId: string, projectId: string) => ['milestones', projectId, milestoneId, 'stats'],
  details: ['milestone'],
  projectDetails: (projectId: string) => ['milestone', projectId],
  detail: (milestoneId: string, projectId: string) => ['milestone', projectId, milestoneId],
  histories: (milestoneId: string, projectId: string) => ['milestone-history', projectId, milestoneId],
  history: (milestoneId: string, projectId: string, page: number) => [
    'milestone-history',
    projectId,
    milestoneId,
    page,
  ],
};

export const flowChartSnapshotsKey = (projectId: string) => ['flow-chart-snapshots', projectId];

export const testPlanKeys = {
  all: ['testPlans'],
  lists: ['testPlans', 'list'],
  milestoneLists: (milestoneId: string, projectId: string) => ['testPlans', 'list', projectId, milestoneId],
  list: (milestoneId: string, projectId: string, page: number, size: number) => [
    'testPlans',
    'list',
    projectId,
    milestoneId,
    page,
    size,
  ],
  detail: (planId: string, projectId: string) => ['testPlans', 'detail', projectId, planId],
};

export const testRunnerKeys = {
  all: ['testRunners'],
  list: (filter: object) => ['testRunners', 'list', filter],
  detail: (runnerId: string, projectId: string) => ['testRunners', 'detail', projectId, runnerId],
};

export const testRecordKeys = {
  all: ['milestoneTestcaseRecords'],
  stepResults: ['milestoneTestcaseStepResults'],
};

export const publicHolidaysKey = (year: number) => ['public-holidays', 'KR', year];
