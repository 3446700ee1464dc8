/*
 * Builds matching sample values for outbox tests: attempt and records agree on project and fencing
 * token, so an outbox takes them together, and a test changes one field to provoke a refusal.
 */
import type { LocalAttempt } from './attempts.ts';
import type { NewOutboxRecord } from './sqlite-result-outbox.ts';

/** What the outbox is given for attempts of one owner, for tests. */
export const owner = { serverUrl: 'https://tests.example', userId: 'usr_mina', agentId: 'agt_1' };

export const localAttempt = (attemptId = 'a1'): LocalAttempt => ({
  attemptId,
  runId: 'run_1',
  projectId: 'prj_1',
  fencingToken: 7,
});

export function record(
  sequence: number,
  attemptId = 'a1',
  more: Partial<NewOutboxRecord> = {},
): NewOutboxRecord {
  const id = `evt_${attemptId}_${sequence}`;
  const event = {
    eventId: id,
    attemptId,
    stepId: `step_${sequence}`,
    sequence,
    action: 'tap',
    verdict: 'PASSED' as const,
    durationMs: 5,
    timestamp: 1,
  };
  // `more` wins over the defaults, but the event is not rebuilt from it: a new `sequence` there
  // leaves the old one in the event.
  return { id, attemptId, sequence, event, fencingToken: 7, projectId: 'prj_1', ...more };
}

export const finalRecord = (sequence: number, attemptId?: string, sessionCleanupConfirmed = true) =>
  record(sequence, attemptId, { isFinal: true, finalVerdict: 'PASSED', sessionCleanupConfirmed });
