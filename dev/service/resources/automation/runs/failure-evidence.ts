/*
 * Gathers one attempt of a run, its step events and the steps of both the test case and the
 * scenario into a single object, with a classification of the first failure and a hash. It refuses
 * unless the attempt is over, has a failing event and belongs to a run whose scenario version
 * holds a test case snapshot.
 */
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { refuse } from '../../../core/refusal.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import { refuseDiscovery } from '../discovery/refuse-discovery.ts';
import { attemptsOf, isOver } from './attempts.ts';
import { classifyFailure } from './classify-failure.ts';

/** All that a model is told of a failed attempt. */
export function evidenceOf(db: Records, clock: Clock, project: Project, runId: string, attemptId: string) {
  const run = db.mobileRuns.get(runId, project);
  const attempt = attemptsOf(db, clock, run).find(({ id }) => id === attemptId);
  if (!attempt) return refuse(404, 'api.error.notFound');
  const events = db.stepEvents.where({ attemptId }).slice(0, 1000);
  // Every verdict but these two counts as a failure, so this list is wider than the events that
  // say FAILED.
  const failures = events.filter(({ verdict }) => verdict !== 'PASSED' && verdict !== 'SKIPPED');
  const source = db.scenarioVersions.find(run.scenarioVersionId)?.sourceTestCaseSnapshot;
  const [first] = failures;
  if (!isOver(attempt) || !source || !first) return refuseDiscovery('INPUT_INVALID');
  const sources = source.testCase.steps;
  const commands = run.scenarioSnapshot.steps;
  // Status and verdict go in beside the steps and events, so evidence that differs in one of them
  // gets another hash.
  const hash = contentHash([attempt.status, attempt.verdict, sources, commands, events]);
  return {
    attempt,
    classification: classifyFailure(attempt, first),
    events,
    failures,
    sources,
    commands,
    hash,
  };
}
export type Evidence = ReturnType<typeof evidenceOf>;
