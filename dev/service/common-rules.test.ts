import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Control } from './control.ts';
import { type Service, startService } from './service.ts';

let service: Service;
let control: Control;
beforeAll(async () => {
  service = await startService();
  control = service.control;
});
afterAll(() => service.stop());

const projectId = 'prj_dalmuri';
/**
 * Wrapped in a function because control is set only in beforeAll, after this line has run.
 */
const as = (...request: Parameters<Control['as']>) => control.as(...request);

async function versions() {
  const [mapping, graph, tree] = await Promise.all([
    as('seoyeon', 'GET', `/api/projects/${projectId}/mapping-snapshot?tagMatch=ANY&search=`),
    as('seoyeon', 'GET', `/api/projects/${projectId}/design-graph-snapshot?tagMatch=ANY&search=`),
    as('seoyeon', 'GET', `/api/testcases/editor-snapshot?projectId=${projectId}`),
  ]);
  // The order of these keys matters: moved lists the changed ones in it, and the expected lists
  // are compared with order. Workspace and graph come from the same reply but move independently.
  return {
    workspace: graph.data.workspaceRevision,
    graph: graph.data.snapshotVersion,
    mapping: mapping.data.snapshotVersion,
    hierarchy: tree.data.snapshotVersion,
  };
}

const newDesign = { title: 'Map', description: null, tagIds: [], imageUrl: null, imageKey: null };
const newPlan = { milestoneId: 'mil_beds', title: 'Smoke', description: '', platform: 'IOS' };

/** Where records are made, what makes them, what changes them and how their keys begin. */
const resources = [
  ['/api/designs', newDesign, { title: 'Chart' }, 'design'],
  ['/api/testcases', { title: 'Sail', testCaseSectionId: null }, { title: 'Sail home' }, 'testCase'],
  ['/api/testcasesections', { title: 'Sails' }, { title: 'Oars' }, 'testCaseSection'],
  ['/api/rulegroups', { title: 'Law of the sea' }, { title: 'Custom' }, 'ruleGroup'],
  ['/api/test-plans', newPlan, { ...newPlan, title: 'Full' }, 'testPlan'],
] as const;

describe.each(resources)('%s', (path, fields, changes, area) => {
  test('makes one record for a key, and refuses a stale change of it', async () => {
    // One body with one random key serves all the requests that follow, so only the person or the
    // title differs between them.
    const body = { ...fields, projectId, idempotencyKey: randomUUID() };
    const first = await as('seoyeon', 'POST', path, body);
    expect(first.status).toBe(200);
    // A repeat answers the whole first reply again, not an error and not a second record.
    expect(await as('seoyeon', 'POST', path, body)).toEqual(first);
    // The same key with other content is a conflict, as it can be neither a repeat nor a new
    // record.
    expect(await as('seoyeon', 'POST', path, { ...body, title: 'Other' })).toMatchObject({
      status: 409,
      messageKey: `api.error.${area}.idempotencyConflict`,
    });
    // Keys count for each person separately: the same key and body from someone else make another
    // record.
    expect((await as('haruto', 'POST', path, body)).data.id).not.toBe(first.data.id);

    // Both people send the timestamp of the creation. The first change is accepted and moves it,
    // which makes the second one stale although its content is the same.
    const change = { ...changes, projectId, expectedUpdatedAt: first.data.updatedAt };
    const record = `${path}/${first.data.id}?projectId=${projectId}`;
    expect((await as('haruto', 'PATCH', record, change)).data.title).toBe(changes.title);
    expect(await as('seoyeon', 'PATCH', record, change)).toMatchObject({
      status: 409,
      messageKey:
        path === '/api/test-plans'
          ? 'api.error.execution.containerConflict'
          : `api.error.${area}.versionConflict`,
    });
  });
});

describe('versions of the read models', () => {
  // Runs a write and answers the names of the versions that differ afterwards. The status is
  // checked first, as a refused write would otherwise pass for one that moves nothing.
  const moved = async (write: () => Promise<{ status: number; messageKey?: string }>) => {
    const before = await versions();
    expect(await write()).toMatchObject({ status: 200 });
    const after = await versions();
    return Object.keys(before).filter(
      (name) => before[name as keyof typeof before] !== after[name as keyof typeof after],
    );
  };
  const line = {
    sourceDesignId: 'dsg_home',
    targetDesignId: 'dsg_refund',
    sourceHandle: null,
    targetHandle: null,
  };
  // Read when a request is built, not when the table is. Control does not exist yet at that time,
  // and an earlier row may have changed the design.
  const design = (id: string) => control.records.designs.find(id)?.updatedAt;

  type Versions = Awaited<ReturnType<typeof versions>>;
  // Each row has a name, the versions that must move, and a function that builds the request from
  // the current versions. An empty list, as for a connection, demands that all four stay as they
  // were.
  const writes: [string, string[], (known: Versions) => [method: string, path: string, body: object]][] = [
    [
      'a design moved',
      ['workspace'],
      ({ workspace }) => [
        'PATCH',
        '/api/designs/dsg_home',
        { canvasX: 1, canvasY: 2, expectedWorkspaceRevision: workspace },
      ],
    ],
    [
      'a design made',
      ['graph', 'mapping'],
      () => ['POST', '/api/designs', { ...newDesign, idempotencyKey: randomUUID() }],
    ],
    [
      'a design renamed',
      ['mapping'],
      () => ['PATCH', '/api/designs/dsg_home', { title: 'Start', expectedUpdatedAt: design('dsg_home') }],
    ],
    [
      'a connection made',
      [],
      ({ graph }) => ['POST', '/api/design-connections', { ...line, expectedVersion: graph }],
    ],
    ['a rule made', ['mapping'], () => ['POST', '/api/rules', { description: 'Lifeboats first' }]],
    [
      'a test case made',
      ['mapping', 'hierarchy'],
      () => ['POST', '/api/testcases', { title: 'Row', testCaseSectionId: null }],
    ],
    [
      'a design deleted',
      ['graph', 'mapping'],
      ({ mapping, graph }) => [
        'DELETE',
        '/api/designs/bulk-delete',
        { designIds: ['dsg_live'], expectedVersion: mapping, expectedDesignGraphVersion: graph },
      ],
    ],
  ];

  test.each(writes)('%s moves %j', async (_, expected, request) => {
    // Versions are fetched anew for each row, since the rows before it have moved them. With a
    // fixed one, the deletion at the end would be refused as stale.
    const [method, path, body] = request(await versions());
    expect(await moved(() => as('seoyeon', method, path, { projectId, ...body }))).toEqual(expected);
  });

  test('a version of another kind is as stale as an old one', async () => {
    // This version is current, but it belongs to the mapping while a connection expects that of
    // the graph. The refusal shows that the kinds are not interchangeable.
    const { mapping } = await versions();
    const reply = await as('seoyeon', 'POST', '/api/design-connections', {
      projectId,
      ...line,
      expectedVersion: mapping,
    });
    expect(reply).toMatchObject({ status: 409, messageKey: 'api.error.designGraph.versionConflict' });
  });
});

// Someone in the project who lacks the right gets 403, while a stranger gets 404, which does not
// reveal that the project exists. An archive refuses writes even from its owner.
test.each([
  ['a viewer reads', 'emma', 'GET', '/api/projects/prj_dalmuri', 200],
  ['a viewer writes', 'emma', 'POST', '/api/projects/prj_dalmuri/tags', 403],
  ['an editor manages', 'haruto', 'GET', '/api/projects/prj_dalmuri/export?format=xlsx', 403],
  ['an administrator deletes', 'seoyeon', 'DELETE', '/api/projects/prj_harbour', 403],
  ['an owner writes to an archive', 'seoyeon', 'POST', '/api/projects/prj_tablets/tags', 403],
  ['a stranger looks', 'haruto', 'GET', '/api/projects/prj_tablets', 404],
] as const)('%s', async (_, person, method, path, status) => {
  expect(await as(person, method, path, method === 'GET' ? undefined : { name: 'x' })).toMatchObject({
    status,
  });
});

test('pages of a list join up, and one past the end is empty', async () => {
  const path = `/api/testcases?projectId=${projectId}&size=40`;
  // With 40 to a page, three pages mean 81 to 120 test cases, so page 9 lies well past the end.
  const pages = await Promise.all([1, 2, 3, 9].map((page) => as('emma', 'GET', `${path}&page=${page}`)));
  const [first, , third, ninth] = pages.map(({ data }) => data);
  const ids = pages.flatMap(({ data }) => data.data.map((testCase: { id: string }) => testCase.id));
  // A test case that fell between two pages would leave the set smaller than the total.
  expect(new Set(ids).size).toBe(first.total);
  expect(first.pagination).toEqual({ page: 1, totalPages: 3, hasNext: true });
  expect(third.pagination.hasNext).toBe(false);
  // Past the end the list is empty, and the request is no error.
  expect(ninth.data).toEqual([]);
});

test('names the wrong fields of a new project', async () => {
  // The title is a lone space, the address is not a web address and the package name has a single
  // part. Each of the three must be reported under its own field in one reply.
  const body = { title: ' ', description: '', webUrl: 'ftp://x', androidPackage: 'one', iosBundleId: null };
  const response = await fetch(`${service.origin}/api/projects`, {
    method: 'POST',
    headers: { authorization: `Bearer ${control.signIn('emma').token}` },
    body: JSON.stringify({ ...body, idempotencyKey: randomUUID() }),
  });
  // Only the fields named here are compared, so further entries in the reply would not fail the
  // test.
  expect(await response.json()).toMatchObject({
    code: 400,
    data: null,
    fieldErrors: {
      title: 'api.error.project.nameRequired',
      webUrl: 'api.error.project.webUrlInvalid',
      androidPackage: 'api.error.project.androidPackageInvalid',
    },
  });
});
