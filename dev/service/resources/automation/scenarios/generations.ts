/*
 * Offers the routes to generate a scenario, follow its progress and accept it as a version. A
 * caller reads the source hash and the current mappings, asks for a generation with that hash,
 * polls until it is ready, and accepts it with the revision and review hash it was shown. No job
 * runs in between: a generation is stored finished and its progress is worked out from the clock
 * on each read. Every answer about a single generation is built by the same function, which
 * acceptance also relies on.
 */
import { z } from 'zod';
import { Language } from '../../../../../shared/contracts/primitives.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { having, Id, Uuid } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { Records } from '../../../records/records.ts';
import type { ScenarioGeneration } from '../../../records/scenario-authoring.ts';
import { actualModel, mustBeProven } from '../discovery/models.ts';
import { historyOf } from './execution-history.ts';
import { generate, isMappingCurrent, orderFor, reuseGeneration, sourceHash } from './generate.ts';
import { addScenarioVersion, shownVersion } from './scenario-versions.ts';
import { snapshotOf } from './test-case-snapshot.ts';

const path = '/api/mobile-automation/scenario-generations';
const conflict = 'api.error.mobileScenario.sourceChanged';
/** How long the model thinks. */
const thinking = 3000;

const Request = z.object({
  projectId: Id,
  testCaseId: Id,
  mappingRef: Id,
  model: z.string().min(1),
  expectedSourceHash: z.string(),
  locale: Language,
  idempotencyKey: Uuid,
  /** Only takes over an earlier result, without the model. */
  reuseOnly: z.literal(true).optional(),
  probeId: z.string().optional(),
});

const Acceptance = z.object({ projectId: Id, expectedRevision: z.int(), reviewHash: z.string() });

/** Stands in for a model that writes scenarios. Its candidates are versions only once a person accepts them. */
export const scenarioGenerationRoutes: Route[] = [
  get(path, { right: 'read', query: z.object({ testCaseId: Id }) }, ({ project, query, db, clock }) => {
    // The lookup ties the test case to the project, so the generations below can be found by its
    // id alone.
    const { id: testCaseId } = db.testCases.get(query.testCaseId, project);
    const mappings = db.scenarioMappings.where({ projectId: project.id }).all().reverse();
    const source = snapshotOf(db, testCaseId);
    // Without a snapshot there is no source hash to send back, and a new generation would be
    // refused as well.
    return {
      sourceHash: source && sourceHash(source),
      generationPolicy: { version: 1, scope: 'QUERY_ONLY' },
      mappings: mappings
        .filter((mapping) => isMappingCurrent(db, clock, mapping))
        .map(({ id, appId, capturedAt }) => {
          const appName = db.mobileApps.find(appId)?.name ?? '';
          return { id, appId, appName, capturedAt };
        }),
      generations: db.scenarioGenerations
        .where({ testCaseId })
        .all()
        .map((generation) => {
          const { id, appId, createdAt } = generation;
          return { id, appId, createdAt, status: statusOf(clock, generation) };
        }),
    };
  }),

  post(
    path,
    { right: 'write', body: having(Request, ['reuseOnly', 'probeId']), once: conflict },
    ({ project, user, body, db, clock }) => {
      const order = orderFor(db, clock, project, body);
      // The hash covers the whole snapshot, so even a new title since the caller last read it ends
      // in a conflict.
      if (sourceHash(order.source) !== body.expectedSourceHash) refuse(409, conflict);
      // This path returns before the model has to be proven, so it needs no probe; without an
      // earlier result it refuses and does not fall back to the model.
      if (body.reuseOnly) {
        const reused = reuseGeneration(db, clock, order) ?? refuse(409, conflict);
        return shownGeneration(db, clock, reused);
      }
      const { model, probeId = '' } = body;
      mustBeProven(db, clock, { projectId: project.id, userId: user.id, model, probeId });
      return shownGeneration(db, clock, generate(db, clock, order, thinking));
    },
  ),

  get(`${path}/:generationId`, { right: 'read' }, ({ project, params, db, clock }) =>
    shownGeneration(db, clock, db.scenarioGenerations.get(params.generationId, project)),
  ),

  post(
    `${path}/:generationId/accept`,
    { right: 'write', body: Acceptance },
    ({ project, params, body, db, clock }) => {
      const generation = db.scenarioGenerations.get(params.generationId, project);
      // The checks use the view and not the record, so a generation that is still shown as being
      // written cannot be accepted although its stored status says REVIEW_REQUIRED.
      const { status, contextCurrent, revision, reviewHash } = shownGeneration(db, clock, generation);
      const isAsReviewed = revision === body.expectedRevision && reviewHash === body.reviewHash;
      // The source, the app or the mapping may have changed since the review, so the context is
      // checked again at this point.
      if (status !== 'REVIEW_REQUIRED' || !contextCurrent || !isAsReviewed || !generation.definition) {
        return refuse(409, conflict);
      }
      const testCase = db.testCases.get(generation.testCaseId, project);
      const version = addScenarioVersion(db, testCase, generation.definition);
      // The raised revision and new status make a second acceptance fail, so one generation does
      // not lead to two versions.
      const accepted = { status: 'ACCEPTED', revision: revision + 1, scenarioVersionId: version.id } as const;
      db.scenarioGenerations.change(generation, accepted);
      return { scenario: shownVersion(db, version) };
    },
  ),
];

/**
 * The stored status is final from the start. With 3000 ms of thinking, a generation reads as
 * GENERATING for that long and shows its stored status from the moment readyAt is reached.
 */
function statusOf(clock: Clock, { status, readyAt }: ScenarioGeneration) {
  return Date.parse(readyAt) > clock.now() ? 'GENERATING' : status;
}

function shownGeneration(db: Records, clock: Clock, generation: ScenarioGeneration) {
  // The definition is taken out of the view, and only its hash is shown in its place.
  const { definition, readyAt: _, mappingId, scenarioVersionId, candidate, preview, ...shown } = generation;
  const status = statusOf(clock, generation);
  const isReady = status !== 'GENERATING';
  const isReused = shown.reusedFromGenerationId !== undefined;
  const source = snapshotOf(db, generation.testCaseId);
  const mapping = db.scenarioMappings.find(mappingId);
  // A generation is current only for the exact snapshot it was made from; a test case that has no
  // snapshot any more counts as changed.
  const isSourceCurrent = source !== undefined && sourceHash(source) === generation.sourceHash;
  // Accepting is what sets this id, so the execution history appears only from then on.
  const version = db.scenarioVersions.find(scenarioVersionId);
  // Until the generation is ready, candidate and preview are shown empty and the review hash is
  // absent. The hash is also absent without a definition, so there is nothing to accept. A reused
  // result reports no model, no usage and zero provider attempts.
  return {
    ...shown,
    status,
    contextCurrent: isSourceCurrent && mapping !== undefined && isMappingCurrent(db, clock, mapping),
    ...(isReady && definition && { reviewHash: contentHash([definition, generation.sourceHash]) }),
    ...(isReady && !isReused && { actualModel, usage: { totalTokens: 3120 } }),
    providerAttempts: isReused ? 0 : 1,
    candidate: isReady ? candidate : { missingInputs: [], warnings: [] },
    preview: isReady ? preview : [],
    ...(version && { executionHistory: historyOf(db, clock, version) }),
  };
}
