/*
 * Stores numbered versions of a test case's scenario and tells whether a version may still be run.
 * Each version keeps a snapshot of the test case as it read at that moment. obstacleOf later
 * compares that snapshot with the present text, so eligibility is worked out at each view and not
 * stored.
 */
import { MobileScenario } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import { contentHash } from '../../../core/content-hash.ts';
import type { ScenarioReview, ScenarioVersion } from '../../../records/mobile-runs.ts';
import type { Records } from '../../../records/records.ts';
import type { TestCase } from '../../../records/test-cases.ts';
import { isCurrent, snapshotOf } from './test-case-snapshot.ts';

type Obstacle = 'SOURCE_EVIDENCE_MISSING' | 'SOURCE_CHANGED' | 'DEFINITION_INVALID' | 'STEP_MAPPING_INVALID';

export function addScenarioVersion(
  db: Records,
  { id: testCaseId, projectId }: TestCase,
  definition: MobileScenario,
): ScenarioVersion {
  // Numbers count per test case: if its highest version is 3, this one becomes 4.
  return db.scenarioVersions.add({
    projectId,
    testCaseId,
    versionNumber: db.scenarioVersions.where({ testCaseId }).highest('versionNumber') + 1,
    definition,
    definitionHash: contentHash(definition),
    sourceTestCaseSnapshot: snapshotOf(db, testCaseId) ?? null,
  });
}

export function shownVersion(db: Records, version: ScenarioVersion) {
  const reason = obstacleOf(db, version);
  return { ...version, runEligibility: reason ? { canRun: false, reason } : { canRun: true } };
}

/** What keeps a version from being run; nothing for one that fits its test case. */
export function obstacleOf(
  db: Records,
  { definition, sourceTestCaseSnapshot: source }: ScenarioVersion,
): Obstacle | undefined {
  // The order matters: the checks below read the snapshot, so a missing one has to be reported
  // first.
  if (!source) return 'SOURCE_EVIDENCE_MISSING';
  if (!isCurrent(db, source)) return 'SOURCE_CHANGED';
  if (!isValid(definition)) return 'DEFINITION_INVALID';
  const wanted = source.testCase.steps.map((step) => step.id);
  const carriedOut = new Set(definition.steps.map((step) => step.tcStepId));
  // Several commands may serve one step, hence the set. For steps a and b, commands for a, a, b
  // are whole; a alone leaves b out, and a, b, c has a size of 3 against 2.
  const isWhole = wanted.length === carriedOut.size && wanted.every((id) => carriedOut.has(id));
  return isWhole ? undefined : 'STEP_MAPPING_INVALID';
}

export function isValid(definition: MobileScenario): boolean {
  return MobileScenario.safeParse(definition).success;
}

/** The review that chooses which version of a test case is repeated. */
export function chosenReview(db: Records, testCaseId: string): ScenarioReview | undefined {
  return db.scenarioReviews.where({ testCaseId }).first();
}
