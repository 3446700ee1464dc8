/*
 * Makes a run that is already over by creating it and feeding it one event after another through
 * `keepEvent`, rather than storing its final state at once. The inner functions share `run` and
 * `sequence`: each event is kept against the run that the last one returned, so the calls have to
 * stay in order. Steps come between the RUNNING state and the verdict, and the cleanup comes last.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { WebRunEvent } from '../../../../shared/contracts/web-runs/web-run-event.ts';
import type { Clock } from '../../core/clock.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type {
  StoredWebRun,
  StoredWebStep,
  TestEnvironment,
  WebScript,
} from '../../records/web-automation.ts';
import { addPicture } from '../../resources/stored-files.ts';
import { pictureLifetime } from '../../resources/web-automation/pictures.ts';
import { createRun } from '../../resources/web-automation/runs/create-run.ts';
import { keepEvent } from '../../resources/web-automation/runs/run-events.ts';
import { confirmCleanup } from '../../resources/web-automation/runs/run-state.ts';
import { people } from '../people.ts';

/** How a run went: whole, or up to the step that ended it. */
export type Outcome = {
  /**
   * `at` counts script steps from zero. With 6, steps 0 to 5 complete as usual, step 6 gets this
   * verdict, and later ones get no events.
   */
  end?: { at: number; verdict: 'FAILED' | 'BLOCKED'; errorCode: string };
  /** What the browser showed during each step of the test case. */
  pictures?: string[];
};

type Payload = Record<string, unknown>;
const perStep = 400;

/** A run that is over, as the computer of a colleague told of it. */
export function addFinishedRun(
  db: Records,
  clock: Clock,
  project: Project,
  environment: TestEnvironment,
  script: WebScript,
  { end, pictures }: Outcome,
): StoredWebRun {
  const record = db.testRecords.where({ projectId: project.id, testCaseId: script.testCaseId }).first();
  if (!record) throw new Error('No record to run');
  // Even an empty list of pictures asks for evidence; only leaving it out does not.
  const order = { record, script, environment, captureEvidence: pictures !== undefined };
  const { id: localTargetId } = db.localTargets.add({
    id: randomUUID(),
    proof: randomBytes(32).toString('hex'),
  });
  const origin = { requestedById: people.haruto.id, localTargetId, idempotencyKey: randomUUID() };
  const created = createRun(db, clock, project, order, origin);
  const deadlineAt = clock.iso(script.definition.limits.runTimeoutMs);
  let run = db.webRuns.change(created, { status: 'PREPARING', version: 2, deadlineAt });

  const runId = run.id;
  let sequence = 0;
  const tell = (type: WebRunEvent['type'], stepId: string | null, payload: Payload) => {
    // Numbers begin at 1, so the first event is moved by 200 and the fifth by 1000.
    sequence += 1;
    const event = { schemaVersion: 1, sequence, type, stepId, payload } as WebRunEvent;
    // Each event comes a little later than the one before.
    run = clock.back(-sequence * (perStep / 2), () => keepEvent(db, clock, run, event, false));
  };
  const keepPicture = ({ id: stepId }: StoredWebStep, name: string) => {
    const bytes = readFileSync(join(import.meta.dirname, '../screens', `${name}.png`));
    const { id: fileId } = addPicture(db, project, people.haruto.id, 'image/png', bytes);
    const expiresAt = clock.iso(pictureLifetime);
    // The event below names this record's id, so the picture has to be stored before it is told
    // of.
    const picture = db.webPictures.add({ runId, stepId, fileId, expiresAt, hasFailed: false });
    tell('EVIDENCE_STATE', stepId, { status: 'STORED', artifactId: picture.id });
  };

  tell('RUN_STATE', null, { status: 'PREPARING' });
  tell('RUN_STATE', null, { status: 'RUNNING' });
  // Several script steps can come from one step of the test case. The set keeps the order of first
  // sight: sources A, A, B become A, B, and each script step from B shows `pictures[1]`.
  const sources = [...new Set(script.definition.steps.map(({ tcStepId }) => tcStepId))];
  for (const [index, step] of db.webSteps.where({ runId }).all().entries()) {
    if (end && index > end.at) break;
    tell('STEP_STATE', step.id, { status: 'RUNNING' });
    // Only steps that assert something can pass; the others just complete. The index pairs stored
    // steps with those of the definition, so both need the same order.
    const isCheck = script.definition.steps[index]?.action.startsWith('assert');
    const verdict = isCheck ? 'PASSED' : 'NOT_EVALUATED';
    const picture = pictures?.[sources.indexOf(step.sourceStepId)];
    if (end && index === end.at) {
      if (picture) keepPicture(step, picture);
      tell('STEP_STATE', step.id, { status: 'COMPLETED', verdict: end.verdict, errorCode: end.errorCode });
    } else {
      // Durations go from 400 down to 220 over seven steps and then start again: varied, yet the
      // same each time the sample is made.
      tell('STEP_STATE', step.id, { status: 'COMPLETED', verdict, durationMs: perStep - 30 * (index % 7) });
      if (picture) keepPicture(step, picture);
    }
  }
  const { verdict = 'PASSED', errorCode } = end ?? {};
  tell('RUN_STATE', null, { status: 'COMPLETED', verdict, ...(errorCode && { errorCode }) });
  tell('CLEANUP', null, { cleanupConfirmed: true });
  confirmCleanup(db, clock, run);
  return run;
}
