import { z } from 'zod';
import { Language } from '../../../../../shared/contracts/primitives.ts';
import type { Clock } from '../../../core/clock.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, patch, post, type Route } from '../../../core/routes.ts';
import type { Project } from '../../../records/projects.ts';
import type { Records } from '../../../records/records.ts';
import type { RefreshJob } from '../../../records/scenario-authoring.ts';
import { mustBeProven } from '../discovery/models.ts';
import {
  formerResult,
  generate,
  isMappingCurrent,
  orderFor,
  reuseGeneration,
  sourceHash,
} from './generate.ts';
import { snapshotOf } from './test-case-snapshot.ts';

const path = '/api/projects/:projectId/scenario-refresh';
const conflict = 'api.error.mobileScenario.sourceChanged';
const mostListed = 20;
/** After this somebody else may take a job over. */
const longestWork = 60_000;

const unset = {
  revision: 0,
  enabled: false,
  dailyLimit: 5,
  model: null,
  mappingRef: null,
  locale: 'en',
} as const;

const Setting = z.object({
  expectedRevision: z.int(),
  enabled: z.boolean(),
  dailyLimit: z.int().min(1).max(20),
  model: z.string().nullable(),
  mappingRef: Id.nullable(),
  locale: Language,
  probeId: z.string().optional(),
});

/** Scenarios that follow their test cases: saved ones wait in a queue until an open desktop has the next one done. */
export const scenarioRefreshRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: z.object({ testCaseId: Id.optional() }) },
    ({ project, query, db, clock }) => {
      queueSaved(db, project);
      const jobs = db.refreshJobs.where({ projectId: project.id, ...query }).slice(0, mostListed);
      return { setting: shownSetting(db, project), jobs, queue: queueOf(db, clock, project) };
    },
  ),

  patch(
    path,
    { right: 'write', body: Setting },
    ({ project, user, body: { expectedRevision, probeId = '', ...wanted }, db, clock }) => {
      const known = settingOf(db, project);
      if ((known?.revision ?? 0) !== expectedRevision) refuse(409, conflict);
      if (wanted.enabled) {
        const { model, mappingRef } = wanted;
        const projectId = project.id;
        mustBeProven(db, clock, { projectId, userId: user.id, model: model ?? '', probeId });
        if (!isMappingCurrent(db, clock, db.scenarioMappings.get(mappingRef ?? '', project))) {
          refuse(409, conflict);
        }
      }
      queueSaved(db, project);
      const changes = { ...wanted, revision: expectedRevision + 1 };
      if (known) db.refreshSettings.change(known, changes);
      else db.refreshSettings.add({ ...changes, projectId: project.id });
      return shownSetting(db, project);
    },
  ),

  post(`${path}/consume`, { right: 'write' }, ({ project, db, clock }) => {
    queueSaved(db, project);
    const job = nextJob(db, clock, project);
    if (!job) return {};
    const { status, errorCode, generationId, testCaseId } = work(db, clock, project, job);
    return { job: { status, errorCode, generationId, testCaseId } };
  }),
];

const settingOf = (db: Records, project: Project) =>
  db.refreshSettings.where({ projectId: project.id }).first();

function shownSetting(db: Records, project: Project) {
  const { revision, enabled, dailyLimit, model, mappingRef, locale } = settingOf(db, project) ?? unset;
  return { revision, enabled, dailyLimit, model, mappingRef, locale };
}

/** Puts what was saved since into the queue; a newer text takes the place of one that still waits. */
function queueSaved(db: Records, project: Project): void {
  const setting = settingOf(db, project);
  if (!setting?.enabled) return;
  for (const testCase of db.testCases.where({ projectId: project.id }).by('updatedAt').all()) {
    if (testCase.updatedAt <= setting.updatedAt) continue;
    const source = snapshotOf(db, testCase.id);
    const [last] = db.refreshJobs.where({ testCaseId: testCase.id }).slice(0, 1);
    if (!source || last?.sourceHash === sourceHash(source)) continue;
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

function queueOf(db: Records, clock: Clock, project: Project) {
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
  return underWay.filter((job) => Date.parse(job.updatedAt) + longestWork <= clock.now());
}

/** How often the model may still be asked before midnight in UTC. */
function leftToday(db: Records, clock: Clock, project: Project): number {
  const today = clock.iso().slice(0, 10);
  const asked = db.refreshJobs.where({ projectId: project.id, phase: 'GENERATE' }).all();
  const used = asked.filter(({ updatedAt }) => updatedAt.startsWith(today)).length;
  return Math.max(0, (settingOf(db, project)?.dailyLimit ?? 0) - used);
}

/** What waits and can be done now, the oldest first: a former result does for some even when the model may not be asked. */
function readyJobs(db: Records, clock: Clock, project: Project): RefreshJob[] {
  const queued = db.refreshJobs.where({ projectId: project.id, status: 'QUEUED' }).all().reverse();
  const left = leftToday(db, clock, project);
  const mapping = db.scenarioMappings.find(settingOf(db, project)?.mappingRef);
  return queued.filter(({ testCaseId }) => {
    const source = snapshotOf(db, testCaseId);
    return left > 0 || (source && mapping && formerResult(db, clock, { source, mapping }));
  });
}

function nextJob(db: Records, clock: Clock, project: Project): RefreshJob | undefined {
  if (!settingOf(db, project)?.enabled) return undefined;
  return expiredJobs(db, clock, project)[0] ?? readyJobs(db, clock, project)[0];
}

function work(db: Records, clock: Clock, project: Project, job: RefreshJob): RefreshJob {
  const { model, mappingRef } = shownSetting(db, project);
  const mapping = db.scenarioMappings.find(mappingRef);
  if (!model || !mapping || !isMappingCurrent(db, clock, mapping)) {
    return db.refreshJobs.change(job, { status: 'FAILED', errorCode: 'STALE_OBSERVATION' });
  }
  const order = orderFor(db, clock, project, { testCaseId: job.testCaseId, mappingRef: mapping.id, model });
  const reused = reuseGeneration(db, clock, order);
  const generation = reused ?? generate(db, clock, order, 0);
  return db.refreshJobs.change(job, {
    status: generation.status === 'NEEDS_INPUT' ? 'NEEDS_INPUT' : 'REVIEW_REQUIRED',
    phase: reused ? 'REUSE' : 'GENERATE',
    generationId: generation.id,
  });
}
