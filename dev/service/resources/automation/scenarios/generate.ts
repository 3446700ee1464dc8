/*
 * Turns a test case and a screen mapping into a scenario generation, either by writing one or by
 * taking over an earlier result. An order is made first, which ensures that the source exists and
 * the mapping is still current. Two hashes serve different ends: one covers the whole snapshot and
 * shows whether a result is out of date, the other only preconditions and steps and finds results
 * to reuse.
 */
import type { MobileScenario } from '../../../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { refuse } from '../../../core/refusal.ts';
import type { ScenarioMapping } from '../../../records/agents.ts';
import type { TestCaseSnapshot } from '../../../records/mobile-runs.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import type { ScenarioGeneration } from '../../../records/scenario-authoring.ts';
import { snapshotOf } from './test-case-snapshot.ts';
import { writeScenario } from './write-scenario.ts';

/** What a scenario is written from, and with what. */
export type Order = { source: TestCaseSnapshot; mapping: ScenarioMapping; model: string };

/**
 * A new title changes this hash but not the one below, so a retitled test case can still reuse a
 * result though its older generations no longer count as current.
 */
export const sourceHash = (source: TestCaseSnapshot) => contentHash(source);

/** A title or a description asks for nothing. */
const contentHashOf = ({ testCase: { preconditions, steps } }: TestCaseSnapshot) =>
  contentHash([preconditions, steps]);

export function orderFor(
  db: Records,
  clock: Clock,
  project: Project,
  { testCaseId, mappingRef, model }: { testCaseId: string; mappingRef: string; model: string },
): Order {
  const mapping = db.scenarioMappings.get(mappingRef, project);
  const source = snapshotOf(db, db.testCases.get(testCaseId, project).id);
  const isUsable = source && isMappingCurrent(db, clock, mapping);
  // A test case without a snapshot and an outdated mapping get the same refusal.
  return isUsable ? { source, mapping, model } : refuse(409, 'api.error.mobileScenario.sourceChanged');
}

/** The screens of a changed app, or of long ago, may look different now. */
export function isMappingCurrent(db: Records, clock: Clock, mapping: ScenarioMapping): boolean {
  const app = db.mobileApps.find(mapping.appId);
  // The app is compared with the time the mapping was stored, not captured; a change at that very
  // moment still counts as unchanged.
  const isUnchanged = app !== undefined && Date.parse(app.updatedAt) <= Date.parse(mapping.createdAt);
  // A mapping is out at the exact moment it expires, not just after it.
  return isUnchanged && Date.parse(mapping.expiresAt) > clock.now();
}

/** An earlier result for the same steps and screens. */
export function formerResult(
  db: Records,
  clock: Clock,
  { source, mapping }: Pick<Order, 'source' | 'mapping'>,
): ScenarioGeneration | undefined {
  const wanted = {
    testCaseId: source.testCase.id,
    mappingId: mapping.id,
    contentHash: contentHashOf(source),
  };
  // Results that lack input are left out, as they hold no definition to take over.
  const former = db.scenarioGenerations.where({ ...wanted, status: ['REVIEW_REQUIRED', 'ACCEPTED'] }).first();
  // A result with a readyAt in the future still counts as being written.
  return former && Date.parse(former.readyAt) <= clock.now() ? former : undefined;
}

/** Takes an earlier result without the model; nothing when there is none. */
export function reuseGeneration(db: Records, clock: Clock, order: Order): ScenarioGeneration | undefined {
  const { source, mapping, model } = order;
  const former = formerResult(db, clock, order);
  if (!former) return undefined;
  const { appId, definition, candidate, preview } = former;
  // Even an accepted result starts over at revision 1 and awaits review, so a person has to accept
  // it again. The source hash is that of today's snapshot, which may differ from the former one in
  // its title, and readyAt is now because nothing has to be written.
  return db.scenarioGenerations.add({
    projectId: source.testCase.projectId,
    testCaseId: source.testCase.id,
    mappingId: mapping.id,
    contentHash: former.contentHash,
    appId,
    definition,
    candidate,
    preview,
    revision: 1,
    status: 'REVIEW_REQUIRED',
    sourceHash: sourceHash(source),
    selectedModel: model,
    reusedFromGenerationId: former.id,
    readyAt: clock.iso(),
  });
}

/** Writes a new candidate, which takes the model this long. */
export function generate(
  db: Records,
  clock: Clock,
  { source, mapping, model }: Order,
  thinking: number,
): ScenarioGeneration {
  const { id: testCaseId, projectId } = source.testCase;
  // The scenario is written here at once; the thinking time only sets when it may be seen.
  const { steps, preview, missingInputs, warnings } = writeScenario(source.testCase, mapping.targets);
  // No run exists yet, so both ids hold a placeholder.
  const definition: MobileScenario = {
    protocolVersion: 2,
    runId: 'unassigned',
    attemptId: 'unassigned',
    scenarioVersion: 1,
    platform: 'android',
    appId: mapping.appBuild.packageName,
    startMode: 'CURRENT_STATE',
    steps,
    expectedAppBuild: mapping.appBuild,
  };
  // One missing input or an empty list of steps is enough for NEEDS_INPUT. Such a generation gets
  // a null definition and so cannot be accepted.
  const isComplete = missingInputs.length === 0 && steps.length > 0;
  // The record is complete from the start. Its readyAt lies ahead by the thinking time, and
  // readers hold the result back until then.
  return db.scenarioGenerations.add({
    projectId,
    testCaseId,
    appId: mapping.appId,
    mappingId: mapping.id,
    revision: 1,
    status: isComplete ? 'REVIEW_REQUIRED' : 'NEEDS_INPUT',
    sourceHash: sourceHash(source),
    contentHash: contentHashOf(source),
    definition: isComplete ? definition : null,
    candidate: { missingInputs, warnings },
    preview,
    selectedModel: model,
    readyAt: clock.iso(thinking),
  });
}
