/*
 * Sends each listed route its body with one field missing at a time and expects a refusal, then
 * the whole body, then the body with a surplus field. Two tables pair a method and a path with a
 * complete body, `lacking` derives the incomplete ones, and a single parametrised test runs
 * through both tables. All rows share one service and one agent token, which must exist before the
 * first request.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankContent } from '../../renderer/core/data/test-cases/blank-content.fixture.ts';
import { mobileTester, projectId } from './mobile-agent.fixture.ts';
import { type Service, startService } from './service.ts';

let service: Service;
let agentToken: string;
beforeAll(async () => {
  service = await startService();
  ({ agentToken } = await mobileTester(service).connectAgent());
});
afterAll(() => service.stop());

type Body = Record<string, unknown>;

const now = new Date().toISOString();
/**
 * Sixty-four characters, as long as the hex digest that `contentHash` makes.
 */
const hash = 'a'.repeat(64);
const model = 'vrx/qwen3.8-flash';
const idempotencyKey = randomUUID();
const layout = { projectId, expectedWorkspaceRevision: '1' };
const title = { projectId, title: 'Sail', testCaseSectionId: null };
/**
 * The ids need not belong to any record: the whole body may still be refused, as long as the code
 * is not 400.
 */
const place = { projectId, testRunnerId: 'x', testCaseId: 'x' };
const verdict = { status: 'PASSED', expectedStatusVersion: 0, testerId: 'x' };
const scenario = {
  ...{ protocolVersion: 1, runId: 'x', attemptId: 'x', scenarioVersion: 1, platform: 'ios', appId: 'x' },
  ...{ startMode: 'CLEAN_START', steps: [{ id: 'x', action: 'tap' }] },
};
const generation = { projectId, testCaseId: 'x', mappingRef: 'x', model, expectedSourceHash: hash };
const snapshot = { title: 'x', visibleDesignIds: [], expectedDesignImages: [], idempotencyKey };
const script = {
  testCaseId: 'x',
  environmentId: 'x',
  expectedSourceHash: hash,
  expectedEnvironmentHash: hash,
};
const webRun = {
  ...{ captureEvidence: false, scriptId: 'x', expectedScriptVersion: 1, recordId: 'x', idempotencyKey },
  ...{ localTargetId: randomUUID(), expectedRecordVersion: 0, expectedScriptHash: hash },
};
const question = { source: 'DECISION', interactionRef: randomUUID(), requestRef: 'x', locale: 'en' };
const project = `/api/projects/${projectId}`;
const mobile = '/api/mobile-automation';

/** Bodies of which no field may be absent; strict routes take no other field either. */
const open: [string, string, Body][] = [
  ['PATCH', `/api/test-runners/x?projectId=${projectId}`, { managerId: null, expectedUpdatedAt: now }],
  ['PATCH', '/api/designs/x', { ...layout, canvasX: 1, canvasY: null }],
  ['PATCH', '/api/designs/x', { ...layout, nodeSize: 1 }],
  ['POST', '/api/testcases', title],
  ['POST', '/api/testcases', { ...title, ...blankContent }],
  ['PATCH', '/api/testcasesections/x', { projectId, expectedUpdatedAt: now, title: 'x' }],
  ['PUT', '/api/milestone-testcase-step-results', { ...place, ...verdict, testCaseStepId: 'x' }],
  [
    'POST',
    `${project}/snapshots`,
    { ...snapshot, expectedWorkspaceRevision: '', filter: { tagIds: [], tagMatch: 'ANY', search: '' } },
  ],
  [
    'POST',
    `${mobile}/apps`,
    { projectId, name: 'x', platform: 'IOS', appIdentifier: 'a.b', launchActivity: '' },
  ],
  ['POST', `${mobile}/scenarios`, { projectId, testCaseId: 'x', definition: scenario }],
  [
    'POST',
    `${mobile}/scenario-generations`,
    { ...generation, locale: 'en', idempotencyKey, reuseOnly: true },
  ],
];
const strict: typeof open = [
  ['POST', `${project}/app-discovery/model-probes`, { model, contractVersion: '1', idempotencyKey }],
  [
    'POST',
    `${project}/web-script-generations`,
    { ...script, model, instructions: '', credentialFields: [], locale: 'en', idempotencyKey },
  ],
  ['POST', `${project}/automation-runs`, { ...webRun, expectedEnvironmentVersion: 1 }],
  [
    'POST',
    `${mobile}/artifacts/complete`,
    { projectId, attemptId: 'x', kind: 'SCREENSHOT', fencingToken: 1, uploadId: 'x', objectKey: 'x' },
  ],
  [
    'POST',
    `${mobile}/agents/discovery-runs/x/interactions`,
    { ...question, expectedRunVersion: 1, executionEpoch: 1, leaseToken: hash },
  ],
];

/** The body without each of its fields in turn, however deep. */
function* lacking(body: Body): Generator<Body> {
  for (const [name, value] of Object.entries(body)) {
    // Copies the body without this one field, so the shared constants that the rows are built from
    // stay as they are.
    const { [name]: _, ...rest } = body;
    yield rest;
    // Goes down into plain objects only. Null, strings and arrays are left out as a whole, so the
    // fields of an entry in `steps` are not taken away one by one.
    if (value?.constructor !== Object) continue;
    // Puts the shortened inner object back among its untouched siblings. From `{ a: 1, b: { c: 2 }
    // }` come `{ b: { c: 2 } }`, `{ a: 1 }` and `{ a: 1, b: {} }`, in this order.
    for (const inner of lacking(value as Body)) yield { ...body, [name]: inner };
  }
}

// The flag added to each row arrives as `isStrict`; `as const` keeps the row a tuple, so that
// every argument has its own type.
test.each([...open.map((row) => [...row, false] as const), ...strict.map((row) => [...row, true] as const)])(
  '%s %s takes a whole body alone',
  async (method, path, body, isStrict) => {
    // Routes with these words in their path are called with the agent's token, the rest with that
    // of a fresh user session.
    const isAgent = /artifacts|agents/.test(path);
    const token = isAgent ? agentToken : service.control.signIn('seoyeon').token;
    const send = async (sent: Body) => {
      // No content type is needed, since `readBody` parses everything but multipart as JSON.
      const headers = { authorization: `Bearer ${token}` };
      const response = await fetch(service.origin + path, { method, headers, body: JSON.stringify(sent) });
      return response.json();
    };
    for (const sent of lacking(body)) {
      const messageKey = expect.stringMatching(/^api\.error\./);
      // The second argument of `expect` shows the sent body when a case fails, which tells which
      // field was missing.
      expect(await send(sent), JSON.stringify(sent)).toMatchObject({ code: 400, data: null, messageKey });
    }
    expect((await send(body)).code).not.toBe(400);
    // Checks both directions: a strict route must answer 400 to the unknown field, an open one
    // must not.
    expect((await send({ ...body, other: 1 })).code === 400).toBe(isStrict);
  },
);
