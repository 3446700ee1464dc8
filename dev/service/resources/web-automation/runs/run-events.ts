/*
 * Stores the events of a run in strict sequence and carries their effect over to the step and run
 * rows. Repeated events change nothing, so a computer may send a batch again after a lost answer.
 * Events that only report progress cannot reopen a run, while the first end that is told replaces
 * an assumed one.
 */
import { isDeepStrictEqual } from 'node:util';
import { isTerminalWebRun } from '../../../../../shared/contracts/web-runs/web-run.ts';
import type { WebRunEvent } from '../../../../../shared/contracts/web-runs/web-run-event.ts';
import type { Clock } from '../../../core/clock.ts';
import { refuse } from '../../../core/refusal.ts';
import type { Records } from '../../../records/records.ts';
import type { StoredWebRun } from '../../../records/web-automation.ts';
import { tellResult } from './result-memo.ts';

const conflict = 'api.error.webRun.conflict';

/**
 * Picks the payload type that belongs to one type of event.
 */
type Told<Type> = Extract<WebRunEvent, { type: Type }>['payload'];

export const lastSequence = (db: Records, { id: runId }: { id: string }) =>
  db.webEvents.where({ runId }).highest('sequence');

/** Takes what a computer tells of its run, however often and however late, and gives the run as it is then. */
export function keepEvent(
  db: Records,
  clock: Clock,
  run: StoredWebRun,
  event: WebRunEvent,
  recovered: boolean,
): StoredWebRun {
  const { sequence } = event;
  const known = db.webEvents.where({ runId: run.id, sequence }).first();
  // The same sequence number with the same content is a repetition and is ignored; with other
  // content it is a conflict.
  if (known) return isDeepStrictEqual(known.event, event) ? run : refuse(409, conflict);
  // Allows no gaps: after event 4 only 5 is accepted, not 6. The paging of events in the run view
  // relies on this, as it uses the sequence as an offset.
  if (sequence !== lastSequence(db, run) + 1) refuse(409, conflict);
  db.webEvents.add({ runId: run.id, sequence, event, recovered });

  if (event.stepId) {
    const step = db.webSteps.find(event.stepId);
    // Keeps an event of one run from changing a step of another.
    if (step?.runId !== run.id) return refuse(409, conflict);
    if (event.type === 'STEP_STATE') {
      const { status, verdict = 'NOT_EVALUATED', errorCode = null } = event.payload;
      db.webSteps.change(step, { status, verdict, errorCode });
    }
  }
  if (event.type !== 'RUN_STATE') return run;
  return isTerminalWebRun(event.payload.status)
    ? end(db, clock, run, event.payload)
    : goOn(db, run, event.payload);
}

/** The first word of the computer holds; it also corrects what was concluded from its silence. */
function end(db: Records, clock: Clock, run: StoredWebRun, told: Told<'RUN_STATE'>): StoredWebRun {
  // Guards against a second end, which would raise the version again and leave another memo.
  if (run.endWasTold) return run;
  const { status, verdict = 'NOT_EVALUATED', errorCode = null } = told;
  const version = run.version + 1;
  // Keeps a completion time that was already noted, even if status and verdict are now replaced.
  const completedAt = run.completedAt ?? clock.iso();
  const outcome = { status, verdict, errorCode, completedAt, endWasTold: true };
  const ended = db.webRuns.change(run, { ...outcome, version });
  // Comes after the change, since the memo is written from the final verdict.
  tellResult(db, ended);
  return ended;
}

function goOn(db: Records, run: StoredWebRun, { status }: Told<'RUN_STATE'>): StoredWebRun {
  const isUnderWay = run.status === 'PREPARING' || run.status === 'RUNNING';
  // A RUNNING that arrives after CANCEL_REQUESTED, or after the end, is stored as an event but
  // leaves the run's status as it is.
  if (!isUnderWay || status === run.status) return run;
  return db.webRuns.change(run, { status, version: run.version + 1 });
}
