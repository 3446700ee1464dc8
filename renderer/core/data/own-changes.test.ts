import type { QueryClient } from '@tanstack/react-query';
import { act, waitFor } from '@testing-library/react';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../session/page-session.fixture.tsx';
import type { DesignConnection } from './designs/design-connection-records.ts';
import {
  useCreateDesignConnection,
  useDeleteDesignConnection,
  useUpdateDesignConnection,
} from './designs/design-connections.ts';
import { type DesignGraphSnapshot, useDesignGraphSnapshot } from './designs/design-graph.ts';
import { designGraphSnapshotKey, mappingSnapshotKey } from './designs/design-keys.ts';
import { useDesignLayoutSaver } from './designs/design-layout-saver.ts';
import type { Design, DesignWritten } from './designs/design-records.ts';
import { useChangeDesignInPlace, useCreateDesign } from './designs/designs.ts';
import { type MappingSnapshot, useMappingSnapshot } from './designs/mapping.ts';
import { useAssignDesignTestCases } from './designs/mapping-links.ts';
import { type Tag, useTagMutations } from './designs/tags.ts';
import { useCreateTestCase } from './test-cases/add-test-case.ts';
import { blankContent } from './test-cases/blank-content.fixture.ts';
import { useUpdateTestCaseSection } from './test-cases/change-section.ts';
import { useUpdateTestCase } from './test-cases/change-test-case.ts';
import { testCaseKeys } from './test-cases/test-case-keys.ts';
import type {
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseSection,
} from './test-cases/test-case-records.ts';
import {
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
  useReorderTestCaseSections,
} from './test-cases/test-case-sections.ts';
import { useDeleteTestCase, useMoveTestCase, useTestCaseEditorSnapshot } from './test-cases/test-cases.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

async function send<Data>(path: string, body: object): Promise<Data> {
  const { status, data } = await control.as('seoyeon', 'POST', path, body);
  expect(status).toBe(200);
  return data;
}

const newDesign = (projectId: string, title: string, tagIds: string[] = []) => ({
  ...{ projectId, title, description: null, tagIds, imageUrl: null, imageKey: null },
  idempotencyKey: crypto.randomUUID(),
});

/** A project in every kind of snapshot, also under a filter of designs, with all that its screens can change. */
async function openProject() {
  const { id: projectId } = await send<{ id: string }>('/api/projects', emptyProject());
  const { tag } = await send<{ tag: Tag }>(`/api/projects/${projectId}/tags`, { name: 'Login' });
  const addDesign = (title: string, tagIds?: string[]) =>
    send<DesignWritten>('/api/designs', newDesign(projectId, title, tagIds));
  const designs = [await addDesign('Home', [tag.id]), await addDesign('Seats')] as const;
  const addSection = (title: string) => send<TestCaseSection>('/api/testcasesections', { projectId, title });
  const sections = [await addSection('Booking'), await addSection('Refunds')] as const;
  const addTestCase = (title: string) =>
    send<TestCaseDetail>('/api/testcases', { projectId, title, testCaseSectionId: sections[0].id });
  const testCases = [
    await addTestCase('Seat'),
    await addTestCase('Price'),
    await addTestCase('Date'),
  ] as const;

  const { client, use } = openSession();
  const filter = { tagIds: [tag.id] };
  const views = use(() => [
    useTestCaseEditorSnapshot(projectId),
    useMappingSnapshot(projectId),
    useMappingSnapshot(projectId, filter),
    useDesignGraphSnapshot(projectId),
    useDesignGraphSnapshot(projectId, filter),
  ]);
  await waitFor(() => expect(views.current.every(({ isSuccess }) => isSuccess)).toBe(true));
  const writes = use(() => ({
    createTestCase: useCreateTestCase(),
    updateTestCase: useUpdateTestCase(projectId),
    moveTestCase: useMoveTestCase(projectId),
    deleteTestCase: useDeleteTestCase(projectId),
    createSection: useCreateTestCaseSection(),
    updateSection: useUpdateTestCaseSection(projectId),
    moveSection: useReorderTestCaseSections(projectId),
    deleteSection: useDeleteTestCaseSection(projectId),
    createDesign: useCreateDesign(),
    updateDesign: useChangeDesignInPlace(projectId),
    saveLayout: useDesignLayoutSaver(projectId),
    renameTag: useTagMutations(projectId).update,
    link: useAssignDesignTestCases(projectId),
    connect: useCreateDesignConnection(projectId),
    restyle: useUpdateDesignConnection(projectId),
    disconnect: useDeleteDesignConnection(projectId),
  })).current;
  const read = {
    tree: () => client.getQueryData(testCaseKeys.hierarchy(projectId)) as TestCaseHierarchySnapshot,
    mapping: () => client.getQueryData(mappingSnapshotKey(projectId)) as MappingSnapshot,
    graph: () => client.getQueryData(designGraphSnapshotKey(projectId)) as DesignGraphSnapshot,
  };
  return { projectId, tag, designs, sections, testCases, client, use, writes, ...read };
}

type Project = Awaited<ReturnType<typeof openProject>>;

const snapshots = [
  'GET /api/testcases/editor-snapshot',
  'GET /api/projects/:id/mapping-snapshot',
  'GET /api/projects/:id/design-graph-snapshot',
];
const readings = () => snapshots.flatMap((route) => control.requests(route)).length;

/**
 * What users see of the snapshots: the order of records instead of the numbers that make it, and no `designs` of test
 * cases, which only their details show.
 */
function shown(client: QueryClient) {
  const inOrder = (records: { displayOrder?: number; designs?: unknown }[]) =>
    records
      .toSorted((one, other) => (one.displayOrder ?? 0) - (other.displayOrder ?? 0))
      .map(({ displayOrder: _, designs: _designs, ...record }) => record);
  return client
    .getQueriesData<Record<string, unknown>>({
      predicate: ({ queryKey }) => /snapshot/.test(queryKey.slice(0, 2).join()),
    })
    .map(([key, { snapshotVersion: _, ...snapshot } = {}]) => [
      key,
      Object.fromEntries(
        Object.entries(snapshot).map(([name, value]) => [
          name,
          Array.isArray(value) && value[0]?.id ? inOrder(value) : value,
        ]),
      ),
    ]);
}

const step = { title: 'Open', descriptionHTML: null, expectedResultHTML: null, displayOrder: 0 };

const ownChanges: [string, number, (project: Project) => Promise<unknown>][] = [
  [
    'test cases are added, changed and put elsewhere',
    0,
    async ({ projectId, writes, testCases: [{ steps: _, ...seat }, price], sections, designs, tree }) => {
      const { steps: _steps, ...fare } = price;
      const steps = [{ ...step, designIds: [designs[0].id] }];
      const place = { projectId, testCaseSectionId: sections[0].id };
      const idempotencyKey = crypto.randomUUID();
      const content = { ...blankContent, steps };
      await writes.createTestCase.mutateAsync({ ...place, ...content, title: 'New', idempotencyKey });
      await writes.updateTestCase.mutateAsync({ seen: seat, change: { title: 'Window seat' } });
      await writes.updateTestCase.mutateAsync({
        seen: fare,
        change: { testCaseSectionId: sections[1].id, steps },
      });
      expect(tree().testCases).toHaveLength(4);
    },
  ],
  [
    'a test case is moved, another one renamed, and one added',
    0,
    async ({ projectId, writes, testCases: [seat, price, { steps: _, ...date }], tree }) => {
      const { snapshotVersion: expectedVersion } = tree();
      const between = { beforeId: seat.id, afterId: price.id };
      await writes.moveTestCase.mutateAsync({ projectId, movedId: date.id, ...between, expectedVersion });
      const { steps: _steps, ...seen } = price;
      await writes.updateTestCase.mutateAsync({ seen, change: { title: 'Fare' } });
      const place = { projectId, testCaseSectionId: seen.testCaseSectionId };
      const idempotencyKey = crypto.randomUUID();
      await writes.createTestCase.mutateAsync({ ...place, title: 'New', idempotencyKey });
    },
  ],
  [
    'a test case is added again whose first reply was lost',
    5,
    async ({ projectId, client, writes, sections }) => {
      const place = { projectId, testCaseSectionId: sections[0].id };
      const input = { ...place, title: 'New', idempotencyKey: crypto.randomUUID() };
      control.loseReply('POST /api/testcases', { times: 1 });
      await expect(writes.createTestCase.mutateAsync(input)).rejects.toThrow();
      await vi.waitFor(() => expect(client.isFetching()).toBe(0));
      await writes.createTestCase.mutateAsync(input);
    },
  ],
  [
    'a test case is deleted after a new title',
    1,
    async ({ writes, testCases: [{ steps: _, ...seat }, price], tree }) => {
      await writes.updateTestCase.mutateAsync({ seen: seat, change: { title: 'Window seat' } });
      await writes.deleteTestCase.mutateAsync({ id: price.id, expectedVersion: tree().snapshotVersion });
    },
  ],
  [
    'sections are added, changed, moved and deleted',
    2,
    async ({ projectId, writes, sections: [booking, refunds], tree }) => {
      const { id } = await writes.createSection.mutateAsync({ projectId, title: 'Ferries' });
      await writes.updateSection.mutateAsync({ seen: booking, change: { title: 'Tickets' } });
      await writes.moveSection.mutateAsync({
        ...{ projectId, movedId: id, beforeId: null, afterId: booking.id },
        expectedVersion: tree().snapshotVersion,
      });
      await writes.deleteSection.mutateAsync({
        id: refunds.id,
        expectedVersion: tree().snapshotVersion,
      });
    },
  ],
  [
    'designs are added, changed, tagged and moved',
    0,
    async ({ projectId, tag, writes, designs: [home, seats], graph }) => {
      await writes.createDesign.mutateAsync(newDesign(projectId, 'Fares'));
      await writes.updateDesign.mutateAsync({ seen: seats, change: { title: 'Places' } });
      for (const canvasX of [10, 20, 30])
        await writes.saveLayout.mutateAsync({
          seen: graph().designs.find(({ id }) => id === home.id) as Design,
          change: { canvasX, canvasY: 0 },
          workspaceRevision: graph().workspaceRevision,
        });
      await writes.renameTag.mutateAsync({ seen: tag, change: { name: 'Entry' } });
    },
  ],
  [
    'a design leaves a filter and another one enters it',
    2,
    async ({ tag, writes, designs: [home, seats] }) => {
      await writes.updateDesign.mutateAsync({ seen: home, change: { tagIds: [] } });
      await writes.updateDesign.mutateAsync({ seen: seats, change: { tagIds: [tag.id] } });
    },
  ],
  [
    'a test case is linked to designs',
    0,
    async ({ writes, designs, testCases, mapping }) => {
      const chosen = { designIds: designs.map(({ id }) => id), testCaseIds: [testCases[0].id] };
      const { snapshotVersion: expectedVersion } = mapping();
      await writes.link.mutateAsync({ ...chosen, action: 'connect', expectedVersion });
    },
  ],
  [
    'lines are drawn, coloured and deleted',
    1,
    async ({ projectId, writes, designs: [home, seats], graph }) => {
      const { snapshotVersion: expectedVersion } = graph();
      const draw = (one: Design, other: Design): Promise<DesignConnection> =>
        writes.connect.mutateAsync({
          ...{ projectId, sourceDesignId: one.id, targetDesignId: other.id },
          expectedVersion,
        });
      const [there, back] = [await draw(home, seats), await draw(seats, home)];
      await writes.restyle.mutateAsync({ seen: there, change: { color: '#12B886' } });
      await writes.disconnect.mutateAsync({ seen: back, expectedVersion });
    },
  ],
];

test.each(ownChanges)(
  'when %s, the screens show what the service has stored, after %i readings of a whole project at most',
  async (_name, mostReadings, change) => {
    const project = await openProject();
    const { client } = project;
    const before = readings();
    await act(() => change(project));
    await waitFor(() => expect(client.isFetching()).toBe(0));
    expect(readings() - before).toBeLessThanOrEqual(mostReadings);
    const kept = shown(client);
    await act(() => client.refetchQueries());
    expect(kept).toEqual(shown(client));
  },
);

test("a colleague's change shows on the first visit after a minute", async () => {
  const { projectId, client, use, testCases, tree } = await openProject();
  const { id, updatedAt: expectedUpdatedAt } = testCases[0];
  const change = { projectId, title: 'Window seat', expectedUpdatedAt };
  expect((await control.as('seoyeon', 'PATCH', `/api/testcases/${id}`, change)).status).toBe(200);
  const visit = () => use(() => useTestCaseEditorSnapshot(projectId));
  visit();
  expect(client.isFetching()).toBe(0);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  visit();
  expect(tree().testCases[0]?.title).toBe('Seat');
  await waitFor(() => expect(tree().testCases[0]?.title).toBe('Window seat'));
});

test('a project that was being read when a new design was refused arrives all the same', async () => {
  const { id: projectId } = await send<{ id: string }>('/api/projects', emptyProject());
  const { use } = openSession();
  const arrival = Promise.withResolvers<void>();
  const end = control.delay('GET /api/projects/:id/mapping-snapshot', arrival.promise);
  const mapping = use(() => useMappingSnapshot(projectId));
  const create = use(() => useCreateDesign());
  control.fail('POST /api/designs', 503, undefined, { times: 1 });
  await act(() => expect(create.current.mutateAsync(newDesign(projectId, 'Home'))).rejects.toThrow());
  end();
  arrival.resolve();
  await waitFor(() => expect(mapping.current.isSuccess).toBe(true));
});
