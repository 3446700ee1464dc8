/**
 * Builds the keys under which milestones, plans, runners and test records are cached. TanStack
 * Query matches a key by its beginning, so each builder goes from the wide part to the narrow one,
 * and a short key invalidates whatever starts with it. A new part therefore belongs behind the
 * ids, or the shorter keys stop reaching the entry. `milestones` and `milestone` are separate
 * roots: refreshing the lists leaves the details as they are.
 */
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
  /** All of them at once, whatever their number. */
  complete: (projectId: string) => ['milestones', projectId, 'complete'],
  // The object is compared by its content, so a newly made one finds the same entry, while open
  // and complete lists stay apart.
  infinite: (projectId: string, openOnly: boolean) => ['milestones', projectId, 'infinite', { openOnly }],
  // Lies below `project`: invalidating `['milestones', 'p1']` also reaches `['milestones', 'p1',
  // 'm1', 'stats']`.
  stats: (milestoneId: string, projectId: string) => ['milestones', projectId, milestoneId, 'stats'],
  details: ['milestone'],
  projectDetails: (projectId: string) => ['milestone', projectId],
  detail: (milestoneId: string, projectId: string) => ['milestone', projectId, milestoneId],
  // Has a root of its own, so a change of a milestone must name it besides the lists and the
  // detail.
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
  // The beginning of `list` without page and size, which reaches all cached pages of one
  // milestone's plans.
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
  /** Everything that holds records, each in the form of a page of them. */
  all: ['milestoneTestcaseRecords'],
  /** Pages as the service gives them, which are soon read again. */
  lists: ['milestoneTestcaseRecords', 'list'],
  list: (filter: object) => ['milestoneTestcaseRecords', 'list', filter],
  /** All records of a runner, which may be thousands. */
  ofRunner: (testRunnerId: string, projectId: string) => [
    'milestoneTestcaseRecords',
    'runner',
    projectId,
    testRunnerId,
  ],
  stepResults: ['milestoneTestcaseStepResults'],
  stepResultsOf: (recordId: string, projectId: string) => [
    'milestoneTestcaseStepResults',
    projectId,
    recordId,
  ],
  stepJudgements: ['step-judgements'],
  memos: ['milestoneTestcaseMemos'],
  memosOf: (recordId: string, projectId: string, page: number, size: number) => [
    'milestoneTestcaseMemos',
    projectId,
    recordId,
    page,
    size,
  ],
};
