import type { QueryClient } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react';
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { useMappingSnapshot } from '../designs/mapping.ts';
import { useCreateTestCase } from './add-test-case.ts';
import { blankContent } from './blank-content.fixture.ts';
import { useUpdateTestCaseSection } from './change-section.ts';
import { useUpdateTestCase } from './change-test-case.ts';
import { testCaseKeys } from './test-case-keys.ts';
import type {
  TestCase,
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseSection,
} from './test-case-records.ts';
import { useDeleteTestCaseSection, useTestCaseSections } from './test-case-sections.ts';
import { getHierarchy, getMapping } from './test-case-views.ts';
import { useDeleteTestCase, useMoveTestCase, useTestCase, useTestCaseEditorSnapshot } from './test-cases.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

let projectId: string;
let section: TestCaseSection;
let cases: TestCaseDetail[];

async function post<Data>(path: string, body: object): Promise<Data> {
  const { status, data } = await control.as('seoyeon', 'POST', path, body);
  expect(status).toBe(200);
  return data;
}

beforeEach(async () => {
  projectId = (await post<{ id: string }>('/api/projects', emptyProject())).id;
  section = await post('/api/testcasesections', { projectId, title: 'Booking' });
  cases = [];
  for (const title of ['Seat', 'Price', 'Refund']) {
    cases.push(await post('/api/testcases', { projectId, title, testCaseSectionId: section.id }));
  }
});

/** A session that shows the project in every kind of view. */
async function openViews() {
  const session = openSession();
  const hierarchy = session.use(() => useTestCaseEditorSnapshot(projectId));
  const mapping = session.use(() => useMappingSnapshot(projectId));
  const detail = session.use(() => useTestCase(at(cases, 0).id, projectId));
  await waitFor(() => {
    for (const view of [hierarchy, mapping, detail]) expect(view.current.isSuccess).toBe(true);
  });
  const listKey = [...testCaseKeys.all, { projectId, page: 1 }];
  session.client.setQueryData(listKey, { data: hierarchy.current.data?.testCases, total: 3 });
  const titles = () =>
    [hierarchy.current.data, mapping.current.data].map((view) => view?.testCases.map(({ title }) => title));
  return { ...session, titles, version: required(hierarchy.current.data).snapshotVersion };
}

const reads = ['GET /api/testcases/:id', 'GET /api/projects/:id/mapping-snapshot'];

/** Has the service wait with these answers until the returned function is called. */
function holdBack(...routes: string[]): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  const ends = routes.map((route) => control.delay(route, promise));
  const letGo = () => {
    for (const end of ends) end();
    resolve();
  };
  onTestFinished(letGo);
  return letGo;
}

function required<Value>(value: Value | undefined): Value {
  if (value === undefined) throw new Error('Expected a value');
  return value;
}

const at = <Item>(items: Item[], index: number) => required(items[index]);

/** What somebody else does meanwhile makes the page's versions outdated. */
const changeElsewhere = (testCase: TestCase, title: string) =>
  control.as('seoyeon', 'PATCH', `/api/testcases/${testCase.id}`, {
    projectId,
    title,
    expectedUpdatedAt: testCase.updatedAt,
  });

const refusedWrites = {
  create: {
    hook: () => useCreateTestCase(),
    variables: () => ({
      ...{ projectId, title: 'New', testCaseSectionId: section.id },
      idempotencyKey: crypto.randomUUID(),
    }),
    shown: ['Seat', 'Price', 'Refund', 'New'],
  },
  update: {
    hook: () => useUpdateTestCase(projectId),
    variables: () => ({ seen: at(cases, 0), change: { title: 'Place', testCaseSectionId: 'sec_gone' } }),
    shown: ['Place', 'Price', 'Refund'],
  },
  delete: {
    hook: () => useDeleteTestCase(projectId),
    variables: (expectedVersion: string) => ({ id: at(cases, 0).id, expectedVersion }),
    shown: ['Price', 'Refund'],
  },
};

test.each(Object.entries(refusedWrites))(
  'a refused %s shows in every view at once and is taken back exactly',
  async (_name, { hook, variables, shown }) => {
    const { client, use, titles, version } = await openViews();
    await changeElsewhere(at(cases, 1), 'Changed elsewhere');
    const before = structuredClone(client.getQueriesData({}));
    const refusal = Promise.withResolvers<void>();
    const routes = ['POST /api/testcases', 'PATCH /api/testcases/:id', 'DELETE /api/testcases/:id'];
    const ends = routes.map((route) =>
      control.fail(route, 409, 'api.error.testCase.hasExecutionRecords', { after: refusal.promise }),
    );
    onTestFinished(() => {
      for (const end of ends) end();
    });
    const readAgain = holdBack(...reads);

    const write = use(hook as () => ReturnType<typeof useDeleteTestCase>);
    write.current.mutate(variables(version) as never);
    await waitFor(() => expect(titles()).toEqual([shown, shown]));
    refusal.resolve();
    await waitFor(() => expect(write.current.isError).toBe(true));
    expect(client.getQueriesData({})).toEqual(before);

    readAgain();
    await waitFor(() => expect(titles()[0]?.[1]).toBe('Changed elsewhere'));
  },
);

const addDesign = () =>
  post<{ id: string }>('/api/designs', {
    ...{ projectId, title: 'Seats', description: null, tagIds: [], imageUrl: null, imageKey: null },
    idempotencyKey: crypto.randomUUID(),
  });

test('a new test case gets its number and the designs of its steps in the place where it stood', async () => {
  const { id: designId } = await addDesign();
  const { client, use } = await openViews();
  holdBack(...reads);
  const create = use(() => useCreateTestCase());
  const text = { title: null, descriptionHTML: null, expectedResultHTML: null };
  const steps = [0, 1].map((displayOrder) => ({ ...text, displayOrder, designIds: [designId] }));
  const stored = await create.current.mutateAsync({
    projectId,
    ...blankContent,
    title: 'Seat map',
    testCaseSectionId: section.id,
    steps,
    idempotencyKey: crypto.randomUUID(),
  });

  const hierarchy = getHierarchy(client, projectId);
  expect(hierarchy?.testCases[3]).toMatchObject({
    id: stored.id,
    caseNumber: 4,
    testCaseSection: { title: 'Booking' },
  });
  expect(getMapping(client, projectId)?.testCases[3]).toMatchObject({
    designIds: [],
    stepDesignIds: [designId],
  });
  expect(client.getQueryData(testCaseKeys.detail(stored.id, projectId))).toEqual(stored);
});

test('steps are stored although somebody has deleted a design of theirs while they were written', async () => {
  const design = await addDesign();
  control.records.designs.remove(design);
  const text = { title: 'Choose', descriptionHTML: null, expectedResultHTML: null };
  const steps = [{ ...text, displayOrder: 0, designIds: [design.id] }];
  const { use } = openSession();
  const writes = use(() => ({ create: useCreateTestCase(), update: useUpdateTestCase(projectId) })).current;
  const place = { projectId, testCaseSectionId: section.id, idempotencyKey: crypto.randomUUID() };
  const created = await writes.create.mutateAsync({ ...blankContent, ...place, title: 'Seat map', steps });
  const { steps: _steps, ...seen } = at(cases, 0);
  const updated = await writes.update.mutateAsync({ seen, change: { steps } });
  for (const stored of [created, updated])
    expect(stored.steps).toMatchObject([{ title: 'Choose', designs: [] }]);
});

const titlesInOrder = (client: QueryClient) =>
  getHierarchy(client, projectId)
    ?.testCases.toSorted((a, b) => a.displayOrder - b.displayOrder)
    .map(({ title }) => title);

test('moves that were asked for at once are all accepted, in their order', async () => {
  const { client, use, version: expectedVersion } = await openViews();
  const move = use(() => useMoveTestCase(projectId));
  const [seat, price, refund] = cases.map(({ id }) => id) as [string, string, string];
  await Promise.all([
    move.current.mutateAsync({ projectId, movedId: seat, beforeId: refund, afterId: null, expectedVersion }),
    move.current.mutateAsync({ projectId, movedId: refund, beforeId: null, afterId: price, expectedVersion }),
  ]);
  expect(titlesInOrder(client)).toEqual(['Refund', 'Price', 'Seat']);
});

const outdatedWrites: [string, () => object, (hierarchy: TestCaseHierarchySnapshot) => object][] = [
  [
    'move',
    () => useMoveTestCase(projectId),
    ({ snapshotVersion: expectedVersion }) => ({
      ...{ projectId, movedId: at(cases, 0).id, beforeId: at(cases, 2).id, afterId: null },
      expectedVersion,
    }),
  ],
  [
    'move of a section',
    () => useUpdateTestCaseSection(projectId),
    ({ sections }) => ({ seen: at(sections, 0), change: { parentSectionId: null } }),
  ],
  [
    'deletion of a section',
    () => useDeleteTestCaseSection(projectId),
    ({ snapshotVersion: expectedVersion }) => ({ id: section.id, expectedVersion }),
  ],
];

test.each(outdatedWrites)(
  'a %s that somebody else has outdated is refused, and works when it is asked for again',
  async (_name, hook, variables) => {
    const { client, use } = await openViews();
    const change = { projectId, title: 'Renamed elsewhere', expectedUpdatedAt: section.updatedAt };
    expect((await control.as('seoyeon', 'PATCH', `/api/testcasesections/${section.id}`, change)).status).toBe(
      200,
    );
    expect((await changeElsewhere(at(cases, 0), 'Renamed elsewhere')).status).toBe(200);
    const write = use(hook as () => ReturnType<typeof useMoveTestCase>);
    const ask = () =>
      write.current.mutateAsync(variables(required(getHierarchy(client, projectId))) as never);
    await expect(ask()).rejects.toThrow();
    await ask();
  },
);

test('a list that was still being read when a change was refused arrives all the same', async () => {
  const { use } = await openViews();
  const arrive = holdBack('GET /api/testcasesections');
  const list = use(() => useTestCaseSections({ projectId }));
  const update = use(() => useUpdateTestCaseSection(projectId));
  control.fail('PATCH /api/testcasesections/:id', 503, undefined, { times: 1 });
  const write = update.current.mutateAsync({ seen: section, change: { description: '#12B886' } });
  await expect(write).rejects.toThrow();
  arrive();
  await waitFor(() => expect(list.current.data?.data).toHaveLength(1));
});
