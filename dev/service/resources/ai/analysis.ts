/*
 * Answers two POST routes about how test cases and designs fit together. The first only reads: it
 * counts the chosen material, then returns fixed findings, gaps by design, or a suggested design
 * for each step that has none. A client sends the links it accepts to the second route with the
 * `mapping` version it was given, and they are written only if that version still holds.
 */
import { z } from 'zod';
import { Id } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { post, type Route } from '../../core/routes.ts';
import type { Design } from '../../records/designs.ts';
import type { Records } from '../../records/records.ts';
import type { TestCase } from '../../records/test-cases.ts';
import { shownSteps } from '../test-cases/test-case-views.ts';

const path = '/api/projects/:projectId/ai-testcase-analysis';

/**
 * At least one design is needed because suggestScenes takes a remainder by their number. Rule ids
 * are only counted.
 */
const Request = z.object({
  action: z.enum(['map-scenes', 'analyze-coverage', 'qa-analysis']),
  designIds: z.array(Id).min(1),
  ruleIds: z.array(Id),
  testCaseIds: z.array(Id).min(1),
});

const Mappings = z.object({
  expectedVersion: z.string(),
  mappings: z.array(z.object({ stepId: Id, designId: Id })).min(1),
});

const qaAnalysis = {
  summary: 'The usual paths are covered. Interrupted payments and slow connections are not.',
  risk: { level: 'high', score: 68, factors: ['Payments are tested on one platform only'] },
  coverage: { score: 74, missingAreas: ['A payment that is interrupted', 'Refunds across midnight'] },
  // Models also think up levels that nobody asked for.
  recommendations: [
    { priority: 'urgent', title: 'Interrupt a payment', reason: 'Money may be taken without a ticket.' },
    { priority: 'low', title: 'Read every screen aloud', reason: 'Labels of two buttons are alike.' },
  ],
  techniques: [
    { technique: 'boundary-value', name: 'Boundary values', reason: 'Beds and nights have limits.' },
  ],
};

/** Stands in for a model that examines test cases; only confirmed links change anything. */
export const aiAnalysisRoutes: Route[] = [
  post(
    path,
    { right: 'write', body: Request, invalid: 'api.error.aiTestCaseAnalysis.inputInvalid' },
    ({ project, body, db }) => {
      const designs = body.designIds.map((id) => db.designs.get(id, project));
      // A filter, not a lookup one by one: ids outside this project drop out, so the count can be
      // lower than the number sent.
      const testCases = db.testCases.where({ projectId: project.id, id: body.testCaseIds }).all();
      const steps = db.testCaseSteps.where({ testCaseId: testCases.map(({ id }) => id) }).count();
      if (steps === 0) refuse(400, 'api.error.aiTestCaseAnalysis.dataRequired');
      const counts = { designs: designs.length, rules: body.ruleIds.length, testCases: testCases.length };
      const context = { ...counts, steps };
      // The same findings stand under `analysis` here and under `qaAnalysis` in the coverage
      // answer.
      if (body.action === 'qa-analysis') return { context, analysis: qaAnalysis };
      if (body.action === 'analyze-coverage') return { context, gaps: gapsIn(designs), qaAnalysis };
      const suggestions = suggestScenes(db, testCases, designs);
      return { context, expectedVersion: db.versions.of(project, 'mapping'), suggestions };
    },
  ),

  post(
    `${path}/map-scenes/apply`,
    { right: 'write', body: Mappings, invalid: 'api.error.aiTestCaseAnalysis.inputInvalid' },
    ({ project, body, db }) => {
      const conflict = 'api.error.aiTestCaseAnalysis.mappingVersionConflict';
      // Comes before the first link is written, so that choices made from an older mapping are not
      // applied.
      db.versions.expect(project, 'mapping', body.expectedVersion, conflict);
      const links = { projectId: project.id };
      const before = db.testCaseDesigns.where(links).count();
      for (const { stepId, designId } of body.mappings) {
        const step = db.testCaseSteps.find(stepId);
        // A step carries no project id, so it is checked through its test case. A missing owner
        // yields undefined, which differs from the project's id and is refused too.
        const owners = [db.testCases.find(step?.testCaseId), db.designs.find(designId)];
        if (!step || owners.some((owner) => owner?.projectId !== project.id)) {
          refuse(400, 'api.error.aiTestCaseAnalysis.relationInvalid');
        }
        db.testCaseDesigns.link({ ...links, testCaseId: step.testCaseId, stepId, designId });
      }
      // Counts rows, not mappings: 12 links before and 14 after give 2, even if three mappings
      // were sent.
      return { affectedLinks: db.testCaseDesigns.where(links).count() - before };
    },
  ),
];

/** Steps without a design get the one that their test case or the step before shows. */
function suggestScenes(db: Records, testCases: TestCase[], designs: Design[]) {
  return testCases.flatMap((testCase, place) => {
    // Test cases take turns for a first guess: with two designs, places 0, 1 and 2 start with
    // designs 0, 1 and 0.
    let likely = designs[place % designs.length];
    return shownSteps(db, testCase).flatMap((step, stepIndex) => {
      // Runs before the skip below, so a step that has a design still sets the guess for later
      // ones. If the guess starts at A and only the second of three steps shows B, the first is
      // offered A and the third B.
      likely = designs.find(({ id }) => id === step.designId) ?? likely;
      if (!likely || step.designs.length > 0) return [];
      // `sceneId` holds a design's id, which the apply route takes as `designId`. `stepIndex`
      // counts from 0 and includes skipped steps.
      return {
        id: crypto.randomUUID(),
        caseNumber: testCase.caseNumber,
        testCaseTitle: testCase.title,
        stepId: step.id,
        stepIndex,
        stepTitle: step.title,
        sceneId: likely.id,
        sceneTitle: likely.title,
        confidence: stepIndex % 2 === 0 ? 0.92 : 0.64,
        currentScenes: [],
        reason: `The step reads as if it happened on "${likely.title}".`,
      };
    });
  });
}

function gapsIn(designs: Design[]) {
  const levels = ['critical', 'high', 'medium', 'low'];
  // Four levels allow four designs, ranked by their order in the request: two designs give
  // critical and high, and a fifth is left out.
  return designs.slice(0, 4).map(({ title }, place) => ({
    area: title,
    risk: levels[place],
    missingCases: [`${title} without a connection`, `${title} opened twice`],
    recommendation: 'Write one test case for each of these before the next release.',
  }));
}
