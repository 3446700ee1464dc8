/*
 * Writes runs that are already over straight into the records. A run is queued the way real ones
 * are, then each outcome gets an attempt of its own, and finish adds the events of all commands, a
 * closing event, the final state of the attempt and perhaps a picture. All times are reckoned from
 * the current clock, which the caller sets back beforehand.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StepEvent } from '../../../../shared/contracts/mobile-runs/step-event.ts';
import type { Clock } from '../../core/clock.ts';
import type { AgentDevice } from '../../records/agents.ts';
import type { MobileRun, RunAttempt, RunPurpose, ScenarioVersion } from '../../records/mobile-runs.ts';
import type { Records } from '../../records/records.ts';
import { retention } from '../../resources/automation/runs/artifacts.ts';
import { queueAttempt, queueRun } from '../../resources/automation/runs/queue-run.ts';
import { addPicture } from '../../resources/stored-files.ts';
import { people } from '../people.ts';

/** What came of the command at this place. */
export type Failure = { at: number } & Pick<
  StepEvent,
  'verdict' | 'errorCode' | 'errorMessage' | 'expected' | 'actual'
>;

/** How an attempt went: whole, or up to a command that failed. */
export type Outcome = {
  /**
   * Its place must lie within the scenario; beyond the last command, every command would pass and
   * only the attempt would fail.
   */
  failure?: Failure;
  /** The last screen. */
  picture?: string;
};

/**
 * Milliseconds from the start of one command to the next.
 */
const perCommand = 900;
const notRun = { verdict: 'BLOCKED', errorMessage: '선행 단계 실패로 인해 실행되지 않았습니다.' } as const;

/** A run that is over, as its computer would have told of it. */
export function addFinishedRun(
  db: Records,
  clock: Clock,
  device: AgentDevice,
  version: ScenarioVersion,
  outcomes: Outcome[],
  purpose: RunPurpose = 'REGRESSION',
): MobileRun {
  const run = queueRun(db, people.haruto, {
    projectId: version.projectId,
    scenarioVersionId: version.id,
    scenarioSnapshot: version.definition,
    purpose,
    targetDeviceId: device.id,
  });
  let attempt = db.runAttempts.where({ runId: run.id }).first();
  for (const [index, outcome] of outcomes.entries()) {
    // The first outcome uses the attempt that came with the run, if there is one. Each later
    // outcome queues another and passes on the one before.
    if (index > 0 || !attempt) attempt = queueAttempt(db, people.haruto, run, device.id, attempt);
    finish(db, clock, run, attempt, device, outcome);
  }
  return run;
}

function finish(
  db: Records,
  clock: Clock,
  run: MobileRun,
  { id: attemptId, ...attempt }: RunAttempt,
  device: AgentDevice,
  { failure, picture }: Outcome,
): void {
  const { steps } = run.scenarioSnapshot;
  for (const [sequence, { id: stepId, action }] of steps.entries()) {
    const isReached = !failure || sequence <= failure.at;
    // Takes the place out of the result, since it is no field of an event. With a failure at 3,
    // commands 0 to 2 pass, 3 gets the failure, and those from 4 on are blocked with a duration of
    // 0.
    const { at: _, ...result } = sequence === failure?.at ? failure : { at: 0, verdict: 'PASSED' as const };
    db.stepEvents.add({
      id: `evt_${attemptId}_${stepId}`,
      attemptId,
      stepId,
      sequence,
      action,
      durationMs: isReached ? perCommand - 70 * (sequence % 5) : 0,
      timestamp: clock.now() + sequence * perCommand,
      ...(isReached ? result : notRun),
    });
  }
  const verdict = failure ? 'FAILED' : 'PASSED';
  // Every command has its full share of time, run or not: eight commands end after 7200 ms.
  const end = clock.iso(steps.length * perCommand);
  // Its sequence is one past the last command, as those count from 0.
  db.stepEvents.add({
    id: `evt_final_${attemptId}`,
    attemptId,
    stepId: 'step_completion',
    sequence: steps.length,
    action: 'completeExecution',
    verdict,
    durationMs: steps.length * perCommand,
    timestamp: Date.parse(end),
  });
  const { id: deviceId, agentId } = device;
  db.runAttempts.change(
    { ...attempt, id: attemptId },
    {
      status: 'COMPLETED',
      verdict,
      deviceId,
      agentId,
      fencingToken: 1,
      startedAt: clock.iso(),
      completedAt: end,
      sessionCleanupConfirmedAt: end,
    },
  );
  if (!picture) return;
  const bytes = readFileSync(join(import.meta.dirname, '../screens', `${picture}.png`));
  const { id: fileId } = addPicture(db, { id: run.projectId }, attempt.requestedById, 'image/png', bytes);
  // Kept for the retention period from the clock's present, so the picture of an older run expires
  // earlier.
  db.artifacts.add({ attemptId, fileId, kind: 'SCREENSHOT', expiresAt: clock.iso(retention) });
}
