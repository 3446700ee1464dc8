/*
 * Turns a test case and an environment into a web script and tells of it as a job that takes a
 * moment. A client first asks for the hashes of both inputs and sends them back with its order,
 * which is refused when either has changed since. The order is worked off at once: script and job
 * are stored together, both dated a little ahead. Until the clock reaches that readyAt, shownJob
 * hides the outcome and the delete route can still withdraw it. Nothing has to complete a job
 * later, as isThinking works out its state whenever it is shown.
 */
import { z } from 'zod';
import { Language, Sha256Hex } from '../../../../../shared/contracts/primitives.ts';
import type { Clock } from '../../../core/clock.ts';
import { contentHash } from '../../../core/content-hash.ts';
import { Id, Uuid } from '../../../core/input.ts';
import { refuse } from '../../../core/refusal.ts';
import { del, get, post, type Route } from '../../../core/routes.ts';
import type { Records } from '../../../records/records.ts';
import type { WebScriptJob } from '../../../records/web-automation.ts';
import { environmentHash, shownEnvironment, usableEnvironment } from '../environments.ts';
import { webSource } from '../web-source.ts';
import { addWebScript, promptVersion, webModel } from './script-versions.ts';
import { limits, writeScript } from './write-script.ts';

const path = '/api/projects/:projectId/web-script-generations';

/** How long the model takes. */
const thinking = 3000;

/**
 * Unknown keys are rejected. The two expected hashes are the ones that the first route gave out,
 * and credentialFields says which halves of an account writeScript may fill in.
 */
const Order = z.strictObject({
  testCaseId: Id,
  environmentId: Id,
  expectedSourceHash: Sha256Hex,
  expectedEnvironmentHash: Sha256Hex,
  model: z.literal(webModel),
  instructions: z.string().max(8000),
  credentialFields: z.array(z.enum(['username', 'password'])).max(2),
  locale: Language,
  idempotencyKey: Uuid,
});

export const webScriptGenerationRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: z.object({ testCaseId: Id, environmentId: Id }) },
    ({ project, query, db }) => {
      // Must be built just as in the post route below, or the hashes would never match there.
      const source = webSource(db, db.testCases.get(query.testCaseId, project));
      const environment = usableEnvironment(db, project, query.environmentId);
      return {
        models: [webModel],
        sourceHash: contentHash(source),
        environmentHash: environmentHash(environment),
      };
    },
  ),

  post(
    path,
    { right: 'write', body: Order, once: 'api.error.webRun.conflict' },
    ({ project, body, db, clock }) => {
      const testCase = db.testCases.get(body.testCaseId, project);
      const environment = usableEnvironment(db, project, body.environmentId);
      const source = webSource(db, testCase);
      const hashes = { sourceHash: contentHash(source), environmentHash: environmentHash(environment) };
      // Both must match: a script written for a text or an environment that the client has not
      // seen would surprise it.
      const isAsSeen =
        hashes.sourceHash === body.expectedSourceHash &&
        hashes.environmentHash === body.expectedEnvironmentHash;
      if (!isAsSeen) refuse(409, 'api.error.webRun.inputChanged');

      // One time serves script and job, so that the script appears in the execution setup at the
      // moment its job is done.
      const readyAt = clock.iso(thinking);
      // Gives undefined when a step is unclear. Then no script is added, and the job is still
      // stored, with NEEDS_INPUT and a null scriptId.
      const definition = writeScript({ ...body, source, environment: shownEnvironment(environment) });
      const script = definition && addWebScript(db, testCase, environment, definition, readyAt);
      const job = db.webScriptJobs.add({
        ...hashes,
        projectId: project.id,
        testCaseId: testCase.id,
        environmentId: environment.id,
        idempotencyKey: body.idempotencyKey,
        inputHash: contentHash(body),
        selectedModel: body.model,
        result: script ? 'REVIEW_REQUIRED' : 'NEEDS_INPUT',
        errorCode: null,
        scriptId: script?.id ?? null,
        readyAt,
      });
      return shownJob(db, clock, job);
    },
  ),

  get(`${path}/:generationId`, { right: 'read' }, ({ project, params, db, clock }) =>
    shownJob(db, clock, db.webScriptJobs.get(params.generationId, project)),
  ),

  get(`${path}/by-key/:idempotencyKey`, { right: 'read' }, ({ project, params, db, clock }) => {
    // Looks only within this project, so a key that another project used is not found here.
    const { idempotencyKey } = params;
    const job = db.webScriptJobs.where({ projectId: project.id, idempotencyKey }).first();
    return job ? shownJob(db, clock, job) : refuse(404, 'api.error.notFound');
  }),

  del(`${path}/:generationId`, { right: 'write' }, ({ project, params, db, clock }) => {
    const job = db.webScriptJobs.get(params.generationId, project);
    // A job that is done stays as it is: cancelling too late returns the finished job and keeps
    // its script.
    if (!isThinking(clock, job)) return shownJob(db, clock, job);
    const script = db.webScripts.find(job.scriptId);
    if (script) db.webScripts.remove(script);
    // With readyAt set to now, the job counts as done at once, so the answer already says
    // CANCELLED instead of GENERATING.
    const cancelled = { result: 'CANCELLED', scriptId: null, readyAt: clock.iso() } as const;
    return shownJob(db, clock, db.webScriptJobs.change(job, cancelled));
  }),
];

/**
 * At exactly readyAt the job is done: one ordered at 12:00:00 is still thinking at 12:00:02.999
 * and done at 12:00:03.000.
 */
const isThinking = (clock: Clock, { readyAt }: WebScriptJob) => Date.parse(readyAt) > clock.now();

function shownJob(db: Records, clock: Clock, job: WebScriptJob) {
  const { id, projectId, testCaseId, environmentId, sourceHash, environmentHash, inputHash } = job;
  const isDone = !isThinking(clock, job);
  // The script is in the records from the start, so it is looked up only once the job is done. A
  // script that is gone by then leaves all three script fields null.
  const script = isDone ? db.webScripts.find(job.scriptId) : undefined;
  // Counted from the creation of the job, not from readyAt: one created at 12:00:00 has its
  // deadline at 12:01:00.
  const deadlineAt = new Date(Date.parse(job.createdAt) + limits.generationTimeoutMs).toISOString();
  return {
    id,
    projectId,
    testCaseId,
    environmentId,
    status: isDone ? job.result : 'GENERATING',
    sourceHash,
    environmentHash,
    inputHash,
    policyHash: contentHash(limits),
    selectedModel: job.selectedModel,
    actualModel: isDone && job.result !== 'CANCELLED' ? job.selectedModel : null,
    promptVersion,
    providerCalls: 1,
    errorCode: isDone ? job.errorCode : null,
    scriptId: script?.id ?? null,
    scriptHash: script?.definitionHash ?? null,
    scriptVersion: script?.version ?? null,
    createdAt: job.createdAt,
    deadlineAt,
    runDeadlineAt: deadlineAt,
    completedAt: isDone ? job.readyAt : null,
  };
}
