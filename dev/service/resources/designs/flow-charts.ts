/*
 * Archives a project's design flow when asked to for a milestone, and serves the archived charts.
 * Archiving copies designs, rules, connections and test records into one self-contained row, with
 * ids marked as copies, so later edits to the originals do not show. Reading needs that row alone:
 * the chart lists short test case entries under each design, and a second route gives one of them
 * in full.
 */
import { refuse } from '../../core/refusal.ts';
import { get, type Route } from '../../core/routes.ts';
import type { ArchivedTestCase, FlowChart } from '../../records/archives.ts';
import type { Milestone, TestRecord } from '../../records/executions.ts';
import type { Records } from '../../records/records.ts';
import { shownSteps } from '../test-cases/test-case-views.ts';
import { copiedConnections, copiedRules, copyOf } from './snapshot-content.ts';

const path = '/api/projects/:projectId/flow-chart-snapshots/:snapshotId';

export const flowChartRoutes: Route[] = [
  get(path, { right: 'read' }, ({ project, params, db }) => {
    // The test cases are stored once for the chart, and each design holds just their ids; the
    // reply joins them again and drops the id list.
    const { title, archivedAt, designs, connections, testCases } = db.flowCharts.get(
      params.snapshotId,
      project,
    );
    return {
      title,
      archivedAt,
      designs: designs.map(({ testCaseIds, ...design }) => ({
        ...design,
        testCases: testCases
          .filter((testCase) => testCaseIds.includes(testCase.id))
          .map(({ id, title, testPlanTitle, runnerName, resultStatus }) => ({
            id,
            title,
            testPlanTitle,
            runnerName,
            resultStatus,
          })),
      })),
      connections,
    };
  }),

  get(`${path}/test-cases/:testCaseSnapshotId`, { right: 'read' }, ({ project, params, db }) => {
    const { title, archivedAt, testCases } = db.flowCharts.get(params.snapshotId, project);
    // The id is that of a copied test record, such as copy_R1, not that of a test case.
    const testCase = testCases.find(({ id }) => id === params.testCaseSnapshotId);
    return testCase
      ? { snapshot: { title, archivedAt }, ...testCase }
      : refuse(404, 'api.error.flowChart.notFound');
  }),
];

/** Keeps the project's design flow with all that was tested under a milestone. */
export function archiveFlowChart(db: Records, milestone: Milestone, archivedAt: string): FlowChart {
  // Records are narrowed to the milestone, but designs are not: each design of the project is
  // kept, even if nothing was tested for it.
  const records = db.testRecords.where({ milestoneId: milestone.id }).all();
  const designs = db.designs.where({ projectId: milestone.projectId }).all();
  return db.flowCharts.add({
    projectId: milestone.projectId,
    title: milestone.title,
    archivedAt,
    designs: designs.map(({ id, title, description, imageUrl }, displayOrder) => {
      // These are ids of live test cases, used to pick the records. What is stored are record ids,
      // so a test case run in records R1 and R2 appears twice, as copy_R1 and copy_R2.
      const testCases = db.testCaseDesigns.where({ designId: id }).values('testCaseId');
      return {
        id: copyOf(id),
        title,
        description: description ?? '',
        imageUrl: imageUrl ?? '',
        displayOrder,
        prds: copiedRules(db, id).map((rule) => ({ ...rule, ruleGroupTitle: rule.ruleGroupTitle ?? '' })),
        testCaseIds: records
          .filter((record) => testCases.includes(record.testCaseId))
          .map(({ id }) => copyOf(id)),
      };
    }),
    connections: copiedConnections(
      db,
      designs.map(({ id }) => id),
    ),
    testCases: records.map((record) => archivedTestCase(db, record)),
  });
}

/**
 * Looks up whatever the record points to and writes an empty text where it is gone or unset, so
 * one missing user or plan does not stop the archive.
 */
function archivedTestCase(db: Records, record: TestRecord): ArchivedTestCase {
  const testCase = db.testCases.find(record.testCaseId);
  const plan = db.testPlans.find(record.testPlanId);
  const nameOf = (userId: string | null) => db.users.find(userId)?.name ?? '';
  return {
    id: copyOf(record.id),
    platform: plan?.platform ?? '',
    resultStatus: record.status,
    title: testCase?.title ?? '',
    description: testCase?.description ?? '',
    testPlanTitle: plan?.title ?? '',
    runnerName: db.testRunners.find(record.testRunnerId)?.name ?? '',
    sectionTitle: db.testCaseSections.find(testCase?.testCaseSectionId)?.title ?? '',
    testerName: nameOf(record.testerId),
    steps: archivedSteps(db, record),
    memos: db.memos
      .where({ recordId: record.id })
      .all()
      .map(({ id, authorId, createdAt, contentHTML }) => ({
        sourceMemoId: id,
        authorName: nameOf(authorId),
        createdAt,
        contentHTML,
      })),
  };
}

/** The judged steps or, when none was judged, the test case's own. */
function archivedSteps(db: Records, record: TestRecord): ArchivedTestCase['steps'] {
  const results = db.stepResults.where({ recordId: record.id }).all();
  // A judged step takes its design title and image from what was saved with the result, not from
  // the design as it is now.
  const judged = results.map((result) => ({
    ...result,
    sourceStepResultId: result.id,
    sourceTestCaseStepId: result.testCaseStepId ?? undefined,
    designTitle: result.designTitleSnapshot,
    designImageUrl: result.designImageUrlSnapshot,
  }));
  // Steps that were not judged have no result to draw on, so they take the current design and
  // count as READY.
  const unjudged = shownSteps(db, { id: record.testCaseId }).map((step) => ({
    ...step,
    sourceTestCaseStepId: step.id,
    status: 'READY' as const,
    designTitle: step.design?.title,
    designImageUrl: step.design?.imageUrl,
  }));
  // It is one list or the other, never a mix: if one of three steps was judged, just that one is
  // archived. Both lists are brought to the same fields here, and the source result id exists for
  // judged steps alone.
  return (judged.length > 0 ? judged : unjudged).map((step) => ({
    sourceStepResultId: 'sourceStepResultId' in step ? step.sourceStepResultId : undefined,
    sourceTestCaseStepId: step.sourceTestCaseStepId,
    displayOrder: step.displayOrder,
    status: step.status,
    title: step.title ?? '',
    descriptionHTML: step.descriptionHTML ?? '',
    expectedResultHTML: step.expectedResultHTML ?? '',
    designTitle: step.designTitle ?? '',
    designImageUrl: step.designImageUrl ?? '',
  }));
}
