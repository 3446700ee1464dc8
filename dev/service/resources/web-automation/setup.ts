/*
 * Serves what is needed to run a test record on the web: the environments of its project and the
 * scripts of its test case, newest first and in pages. Two more routes add and change
 * environments. Adding can be repeated with the same id, and changing demands the version last
 * seen, so that neither a retry nor an outdated form does harm unnoticed.
 */
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { WebEnvironmentConfig } from '../../../../shared/contracts/web-runs/web-environment.ts';
import type {
  WebExecutionSetup,
  WebScriptVersion,
} from '../../../../shared/contracts/web-runs/web-execution-setup.ts';
import { Id, Uuid } from '../../core/input.ts';
import { refuse } from '../../core/refusal.ts';
import { mayWrite } from '../../core/rights.ts';
import { get, patch, post, type Route } from '../../core/routes.ts';
import type { Records } from '../../records/records.ts';
import type { WebScript } from '../../records/web-automation.ts';
import { shownEnvironment } from './environments.ts';
import { isScriptCurrent } from './scripts/script-versions.ts';

const path = '/api/projects/:projectId/web-execution-setup';
const conflict = 'api.error.webRun.conflict';
const [mostEnvironments, mostScripts] = [50, 20];

/**
 * Query values arrive as text, so beforeVersion is converted: "7" becomes 7, while "0" and "1.5"
 * are rejected.
 */
const Wanted = z.object({
  recordId: Id,
  environmentId: Id.optional(),
  beforeVersion: z.coerce.number<string>().int().min(1).optional(),
});

const NewEnvironment = z.strictObject({ recordId: Id, id: Uuid, config: WebEnvironmentConfig });

/**
 * A change replaces the whole config and always says whether the environment is disabled; there
 * are no partial updates.
 */
const Changes = z.strictObject({
  recordId: Id,
  expectedVersion: z.int().min(1),
  config: WebEnvironmentConfig,
  disabled: z.boolean(),
});

/** With what a test record can be run. */
export const webExecutionSetupRoutes: Route[] = [
  get(path, { right: 'read', query: Wanted }, ({ project, user, query, db, clock }): WebExecutionSetup => {
    const record = db.testRecords.get(query.recordId, project);
    const { testCaseId, statusVersion: recordVersion } = record;
    // A record whose milestone is not found counts as open.
    const isOpen = db.milestones.find(record.milestoneId)?.status !== 'DONE';
    const environments = db.testEnvironments.where({ projectId: project.id }).all();
    // Without beforeVersion every version is below the bound, which gives the first page.
    const { environmentId, beforeVersion = Number.POSITIVE_INFINITY } = query;
    const older = db.webScripts
      .where({ testCaseId, environmentId })
      .all()
      // What a model still writes is there already, dated when it will be done.
      .filter((script) => script.version < beforeVersion && Date.parse(script.createdAt) <= clock.now())
      .sort((one, other) => other.version - one.version);
    // With versions 25 to 1, the first page holds 25 to 6 and nextBeforeVersion is 6. Asking again
    // with 6 gives 5 to 1 and then null, as no more than twenty were left.
    const scripts = older.slice(0, mostScripts);
    return {
      recordId: record.id,
      testCaseId,
      recordVersion,
      canExecute: mayWrite(db, project, user) && isOpen,
      automationEnabled: true,
      evidenceCaptureEnabled: true,
      environments: environments.filter(({ disabled }) => !disabled).map(shownEnvironment),
      scripts: scripts.map((script) => shownScript(db, script)),
      nextBeforeVersion: older.length > mostScripts ? (scripts.at(-1)?.version ?? null) : null,
    };
  }),

  post(path, { right: 'write', body: NewEnvironment }, ({ project, body: { recordId, id, config }, db }) => {
    db.testRecords.get(recordId, project);
    const known = db.testEnvironments.find(id);
    // The client chooses the id, so a repeated request finds its own environment and gets it back.
    // Another config or another project under that id is a conflict. This comes before the limit,
    // so that a retry still succeeds when the project is full.
    if (known) {
      const { baseUrl, allowedOrigins, name, kind } = known;
      // The comparison is strict about keys: a field added to the config has to be picked here
      // too, or every retry would be refused.
      const isSame = isDeepStrictEqual({ baseUrl, allowedOrigins, name, kind }, config);
      return isSame && known.projectId === project.id ? shownEnvironment(known) : refuse(409, conflict);
    }
    const others = db.testEnvironments.where({ projectId: project.id }).all();
    // Disabled environments do not count towards the limit.
    if (others.filter(({ disabled }) => !disabled).length >= mostEnvironments) refuse(409, conflict);
    const fields = { ...config, projectId: project.id, version: 1, disabled: false };
    return shownEnvironment(db.testEnvironments.add({ ...fields, id }));
  }),

  patch(
    `${path}/environments/:environmentId`,
    { right: 'write', body: Changes },
    ({ project, params, body: { recordId, expectedVersion, config, disabled }, db }) => {
      db.testRecords.get(recordId, project);
      const environment = db.testEnvironments.get(params.environmentId, project);
      const { version } = environment;
      // If two people both edit version 3, the first change makes it 4 and the second, still
      // expecting 3, is refused instead of overwriting it.
      if (version !== expectedVersion) refuse(409, conflict);
      const changed = db.testEnvironments.change(environment, { ...config, disabled, version: version + 1 });
      return { environment: shownEnvironment(changed), disabled };
    },
  ),
];

function shownScript(db: Records, script: WebScript): WebScriptVersion {
  const { id, version, definitionHash: hash, environmentId, definition, model, createdAt } = script;
  // Worked out on each request from the test case and environment as they are now, not stored with
  // the script.
  const current = isScriptCurrent(db, script);
  return { id, version, hash, environmentId, current, definition, model, createdAt };
}
