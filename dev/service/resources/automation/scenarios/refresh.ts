/*
 * Lets a project read and change its refresh setting, and has waiting jobs worked off one per
 * request. All three routes call queueSaved before they report, change or consume anything, so
 * even the read route may write new jobs. The setting carries a revision, which keeps two people
 * from overwriting each other unawares.
 */
import { z } from 'zod';
import { Language } from '../../../../../shared/contracts/primitives.ts';
import { Id } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { get, patch, post, type Route } from '../../../core/routes.ts';
import { mustBeProven } from '../discovery/models.ts';
import { isMappingCurrent } from './generate.ts';
import { nextJob, queueOf, queueSaved, settingOf, shownSetting, work } from './refresh-queue.ts';

const path = '/api/projects/:projectId/scenario-refresh';
const conflict = 'api.error.mobileScenario.sourceChanged';
const mostListed = 20;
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
      // No stored setting counts as revision 0, so the first save has to send 0.
      if ((known?.revision ?? 0) !== expectedRevision) refuse(409, conflict);
      // Switching off needs neither a proven model nor a current mapping.
      if (wanted.enabled) {
        const { model, mappingRef } = wanted;
        const projectId = project.id;
        mustBeProven(db, clock, { projectId, userId: user.id, model: model ?? '', probeId });
        if (!isMappingCurrent(db, clock, db.scenarioMappings.get(mappingRef ?? '', project))) {
          refuse(409, conflict);
        }
      }
      // queueSaved judges test cases by the stored setting, so it has to run before the change;
      // afterwards the new flag and time would decide what gets queued.
      queueSaved(db, project);
      // A save that expected 3 stores 4, so a second one still expecting 3 is refused. probeId was
      // split off above and is not stored.
      const changes = { ...wanted, revision: expectedRevision + 1 };
      if (known) db.refreshSettings.change(known, changes);
      else db.refreshSettings.add({ ...changes, projectId: project.id });
      return shownSetting(db, project);
    },
  ),

  post(`${path}/consume`, { right: 'write', body: z.object({}) }, ({ project, db, clock }) => {
    queueSaved(db, project);
    const job = nextJob(db, clock, project);
    if (!job) return {};
    const { status, errorCode, generationId, testCaseId } = work(db, clock, project, job);
    return { job: { status, errorCode, generationId, testCaseId } };
  }),
];
