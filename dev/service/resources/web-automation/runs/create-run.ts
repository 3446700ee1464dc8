/*
 * Creates a run together with its snapshot and one row for each script step, and reads that
 * snapshot back for others. Test case source, current results, environment and script are copied
 * and hashed first, then the run is stored, and then the rows that need its id. Claiming,
 * reporting and reviewing later work from the snapshot, which is how the run stays independent of
 * edits. The hashes allow a later comparison with the live data.
 */
import type { WebRunSnapshot } from '../../../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { refuse } from '../../../core/refusal.ts';
import type { TestRecord } from '../../../records/executions.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun, TestEnvironment, WebScript } from '../../../records/web-automation.ts';
import { environmentHash, shownEnvironment } from '../environments.ts';
import { webSource } from '../web-source.ts';

/** How long a run waits to be claimed; its computer means to do that at once. */
const claimTime = 120_000;

/**
 * The rows to run, already looked up and checked by the caller; nothing here compares versions
 * again.
 */
export type Order = {
  record: TestRecord;
  script: WebScript;
  environment: TestEnvironment;
  captureEvidence?: boolean | undefined;
};
/**
 * Who asked for the run, on which computer, and under which idempotency key.
 */
type Origin = Pick<StoredWebRun, 'requestedById' | 'localTargetId' | 'idempotencyKey'>;

/** Freezes everything that the run depends on, so that later edits change nothing about it. */
export function createRun(
  db: Records,
  clock: Clock,
  project: Project,
  order: Order,
  origin: Origin,
): StoredWebRun {
  const snapshot = snapshotFor(db, project, order);
  // A new run waits with a short lease and no tokens. If nobody claims it within two minutes, it
  // reads as CANCELLED rather than as an error, because it has no execution token.
  const run = db.webRuns.add({
    ...origin,
    projectId: project.id,
    scriptId: order.script.id,
    scriptVersion: order.script.version,
    recordId: order.record.id,
    inputHash: contentHash(snapshot),
    status: 'QUEUED',
    verdict: 'NOT_EVALUATED',
    version: 1,
    errorCode: null,
    leaseExpiresAt: clock.iso(claimTime),
    deadlineAt: null,
    cleanupConfirmed: false,
    completedAt: null,
    endWasTold: false,
  });
  db.webSnapshots.add({ runId: run.id, snapshot });
  // Sequence numbers start at 1 and follow the order of the script, so its first step gets 1, not
  // 0.
  for (const [index, step] of snapshot.script.definition.steps.entries()) {
    db.webSteps.add({
      runId: run.id,
      scriptStepId: step.id,
      sourceStepId: step.tcStepId,
      sequence: index + 1,
      status: 'PENDING',
      verdict: 'NOT_EVALUATED',
      errorCode: null,
    });
  }
  return run;
}

/**
 * Refuses with 404 if the run has no snapshot, so callers can use the result without a check.
 */
export function snapshotOf(db: Records, run: { id: string }): WebRunSnapshot {
  const row = db.webSnapshots.where({ runId: run.id }).first();
  return row?.snapshot ?? refuse(404, 'api.error.notFound');
}

function snapshotFor(
  db: Records,
  project: Project,
  { record, script, environment, captureEvidence }: Order,
): WebRunSnapshot {
  const source = webSource(db, db.testCases.get(record.testCaseId, project));
  const { id, version, definition, definitionHash, model, promptVersion } = script;
  // The results' versions are frozen as well; the review preview compares them with the live ones
  // to notice that somebody judged a step in the meantime.
  const results = db.stepResults.where({ recordId: record.id }).all();
  // The captureEvidence key is left out entirely when it was not given, because the run report
  // picks its schema version by whether it is there. The input hash covers it too.
  return {
    ...(captureEvidence !== undefined && { captureEvidence }),
    schemaVersion: 1,
    source,
    sourceHash: contentHash(source),
    result: {
      recordId: record.id,
      status: record.status,
      statusVersion: record.statusVersion,
      steps: results.map((step) => ({
        id: step.id,
        testCaseStepId: step.testCaseStepId,
        status: step.status,
        statusVersion: step.statusVersion,
        title: step.title,
        descriptionHTML: step.descriptionHTML,
        expectedResultHTML: step.expectedResultHTML,
        displayOrder: step.displayOrder,
      })),
    },
    environment: shownEnvironment(environment),
    environmentHash: environmentHash(environment),
    script: { id, version, definition, definitionHash, model, promptVersion },
  };
}
