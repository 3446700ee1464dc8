/*
 * Lists and adds scenario versions of a test case, and tries out a single step of a version on a
 * device. Listing and adding both answer through shownVersion, so the caller learns at once
 * whether a version can run. A trial queues a run with a cut-down copy of the definition, and the
 * stored version stays as it is.
 */
import { z } from 'zod';
import { MobileScenario } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { having, Id, Uuid } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import { mustHaveTarget, ownDevice, queueRun } from '../runs/queue-run.ts';
import { shownRun } from '../runs/run-views.ts';
import { addScenarioVersion, shownVersion } from './scenario-versions.ts';

const path = '/api/mobile-automation/scenarios';
const conflict = 'api.error.mobileScenario.sourceChanged';

/**
 * Step ids must be unique, as the trial route finds its step by id. Ids a, b, a give a set of 2
 * against 3 steps and are refused.
 */
const NewVersion = z.object({
  projectId: Id,
  testCaseId: Id,
  definition: having(MobileScenario, 'scenarioVersion', 'startMode').refine(
    ({ steps }) => new Set(steps.map((step) => step.id)).size === steps.length,
  ),
});

const Trial = z.object({
  projectId: Id,
  scenarioVersionId: Id,
  targetDeviceId: Id,
  stepId: z.string(),
  idempotencyKey: Uuid,
});

export const scenarioRoutes: Route[] = [
  get(path, { right: 'read', query: z.object({ testCaseId: Id }) }, ({ project, query, db }) => {
    const testCase = db.testCases.get(query.testCaseId, project);
    const versions = db.scenarioVersions.where({ testCaseId: testCase.id }).all();
    return versions.map((version) => shownVersion(db, version));
  }),

  post(path, { right: 'write', body: NewVersion }, ({ project, body, db }) => {
    const testCase = db.testCases.get(body.testCaseId, project);
    return shownVersion(db, addScenarioVersion(db, testCase, body.definition));
  }),

  /** Tries one step on the app as it is, whatever the version's own start is. */
  post(
    `${path}/test-step`,
    { right: 'write', body: Trial, once: conflict },
    ({ project, user, body: { scenarioVersionId, targetDeviceId, stepId: trialStepId }, db, clock }) => {
      const version = db.scenarioVersions.get(scenarioVersionId, project);
      const step = version.definition.steps.find(({ id }) => id === trialStepId);
      // A step id that the version doesn't have is answered as a conflict, not as something not
      // found.
      if (!step) return refuse(409, conflict);
      const device = ownDevice(db, user, project, targetDeviceId, version.definition.platform);
      mustHaveTarget(project, version.definition);
      const scenarioSnapshot: MobileScenario = {
        ...version.definition,
        startMode: 'CURRENT_STATE',
        // A start condition alone is no scenario.
        steps: [{ ...step, phase: 'MAIN' }],
      };
      // The run names the whole version but carries one step, and trialStepId tells which. Its
      // purpose is the one that proofOf in validation.ts asks for, but that check also demands a
      // whole run.
      const run = queueRun(db, user, {
        projectId: project.id,
        scenarioVersionId,
        scenarioSnapshot,
        purpose: 'VALIDATION',
        targetDeviceId: device.id,
        trialStepId,
      });
      return shownRun(db, clock, run);
    },
  ),
];
