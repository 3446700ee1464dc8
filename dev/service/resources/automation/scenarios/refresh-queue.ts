/*
 * Queues test cases whose text was saved after the project's refresh setting, and turns one job at
 * a time into a scenario generation. queueSaved writes the jobs, nextJob picks one, and work
 * carries it out and stores the outcome on that same job. They share the refreshJobs and
 * refreshSettings records, so a caller runs queueSaved first if nextJob is to see the latest
 * saves. A job's status, phase and updatedAt also drive the takeover after silence and the daily
 * limit.
 */
import type { Clock } from '../../../core/clock.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import type { RefreshJob } from '../../../records/scenario-authoring.ts';
import {
  formerResult,
  generate,
  isMappingCurrent,
  orderFor,
  reuseGeneration,
  sourceHash,
} from './generate.ts';
import { snapshotOf } from './test-case-snapshot.ts';

/** After this somebody else may take a job over. */
const longestWork = 60_000;

/**
 * Stands for a project that has no setting yet. Revision 0 matches what the patch route compares
 * with when nothing is stored.
 */
const unset = {
  revision: 0,
  enabled: false,
  dailyLimit: 5,
  model: null,
  mappingRef: null,
  locale: 'en',
} as const;

export const settingOf = (db: Records, project: Project) =>
  db.refreshSettings.where({ projectId: project.id }).first();

export function shownSetting(db: Records, project: Project) {
  const { revision, enabled, dailyLimit, model, mappingRef, locale } = settingOf(db, project) ?? unset;
  return { revision, enabled, dailyLimit, model, mappingRef, locale };
}

/** Puts what was saved since into the queue; a newer text takes the place of one that still waits. */
export function queueSaved(db: Records, project: Project): void {
  const setting = settingOf(db, project);
  if (!setting?.enabled) return;
  for (const testCase of db.testCases.where({ projectId: project.id }).by('updatedAt').all()) {
    // The setting's own updatedAt is the starting mark; a test case with exactly that time counts
    // as seen.
    if (testCase.updatedAt <= setting.updatedAt) continue;
    const source = snapshotOf(db, testCase.id);
    const [last] = db.refreshJobs.where({ testCaseId: testCase.id }).slice(0, 1);
    // The newest job alone is compared, whatever its status, so a text that failed is not queued
    // again until it changes. A text that goes from A to B and back to A is queued once more,
    // because the last hash is then B's.
    if (!source || last?.sourceHash === sourceHash(source)) continue;
    // A job that is already being processed is left to finish beside the new one.
    if (last?.status === 'QUEUED') db.refreshJobs.change(last, { status: 'SUPERSEDED' });
    db.refreshJobs.add({
      projectId: project.id,
      testCaseId: testCase.id,
      sourceHash: sourceHash(source),
      status: 'QUEUED',
      phase: 'REUSE',
    });
  }
}

export function queueOf(db: Records, clock: Clock, project: Project) {
  const jobs = db.refreshJobs.where({ projectId: project.id });
  return {
    queued: jobs.where({ status: 'QUEUED' }).count(),
    processing: jobs.where({ status: 'PROCESSING' }).count(),
    ready: readyJobs(db, clock, project).length,
    expired: expiredJobs(db, clock, project).length,
  };
}

/** Whoever had taken these has fallen silent. */
function expiredJobs(db: Records, clock: Clock, project: Project): RefreshJob[] {
  const underWay = db.refreshJobs.where({ projectId: project.id, status: 'PROCESSING' }).all();
  // A job last touched at 12:00:00 counts as silent from 12:01:00 on, that moment included.
  return underWay.filter((job) => Date.parse(job.updatedAt) + longestWork <= clock.now());
}

/** How often the model may still be asked before midnight in UTC. */
function leftToday(db: Records, clock: Clock, project: Project): number {
  const today = clock.iso().slice(0, 10);
  const asked = db.refreshJobs.where({ projectId: project.id, phase: 'GENERATE' }).all();
  const used = asked.filter(({ updatedAt }) => updatedAt.startsWith(today)).length;
  // With a limit of 5 and 3 jobs generated today, 2 are left. If the limit is lowered below what
  // was used, the floor keeps the result at 0.
  return Math.max(0, (settingOf(db, project)?.dailyLimit ?? 0) - used);
}

/** The jobs that can be done now, oldest first. Those with a former result don't need the model, nor its daily limit. */
function readyJobs(db: Records, clock: Clock, project: Project): RefreshJob[] {
  const queued = db.refreshJobs.where({ projectId: project.id, status: 'QUEUED' }).all().reverse();
  const left = leftToday(db, clock, project);
  const mapping = db.scenarioMappings.find(settingOf(db, project)?.mappingRef);
  return queued.filter(({ testCaseId }) => {
    const source = snapshotOf(db, testCaseId);
    return left > 0 || (source && mapping && formerResult(db, clock, { source, mapping }));
  });
}

export function nextJob(db: Records, clock: Clock, project: Project): RefreshJob | undefined {
  if (!settingOf(db, project)?.enabled) return undefined;
  return expiredJobs(db, clock, project)[0] ?? readyJobs(db, clock, project)[0];
}

export function work(db: Records, clock: Clock, project: Project, job: RefreshJob): RefreshJob {
  const { model, mappingRef } = shownSetting(db, project);
  const mapping = db.scenarioMappings.find(mappingRef);
  if (!model || !mapping || !isMappingCurrent(db, clock, mapping)) {
    return db.refreshJobs.change(job, { status: 'FAILED', errorCode: 'STALE_OBSERVATION' });
  }
  const order = orderFor(db, clock, project, { testCaseId: job.testCaseId, mappingRef: mapping.id, model });
  const reused = reuseGeneration(db, clock, order);
  const generation = reused ?? generate(db, clock, order, 0);
  // The phase decides what a job costs: leftToday counts GENERATE alone, so a reused result leaves
  // the daily limit as it was.
  return db.refreshJobs.change(job, {
    status: generation.status === 'NEEDS_INPUT' ? 'NEEDS_INPUT' : 'REVIEW_REQUIRED',
    phase: reused ? 'REUSE' : 'GENERATE',
    generationId: generation.id,
  });
}
