import { act, waitFor } from '@testing-library/react';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startService } from '../../../../dev/service/service.ts';
import { checkApiRequest } from '../../../../main/core/gateway/check-api-request.ts';
import { connectPage, emptyProject, openSession } from '../../session/page-session.fixture.tsx';
import { useCreateTestCase } from './add-test-case.ts';
import { useUpdateTestCaseSection } from './change-section.ts';
import { useUpdateTestCase } from './change-test-case.ts';
import type { TestCaseDetail, TestCaseHierarchySnapshot, TestCaseSection } from './test-case-records.ts';
import {
  useCreateTestCaseSection,
  useDeleteTestCaseSection,
  useReorderTestCaseSections,
} from './test-case-sections.ts';
import { useDeleteTestCase, useMoveTestCase, useTestCase, useTestCaseEditorSnapshot } from './test-cases.ts';

const service = await startService({ sample: 'empty' });
const { control } = service;
connectPage({ origin: service.origin, token: control.signIn('seoyeon').token, check: checkApiRequest });
afterAll(() => service.stop());

let projectId: string;
let booking: TestCaseSection;
let refunds: TestCaseSection;
let seat: TestCaseDetail;
let price: TestCaseDetail;

async function send<Data>(person: 'seoyeon' | 'emma', method: string, path: string, body: object) {
  const { status, data } = await control.as(person, method, path, body);
  expect(status).toBe(200);
  return data as Data;
}

const addSection = (title: string) =>
  send<TestCaseSection>('seoyeon', 'POST', '/api/testcasesections', { projectId, title });

const addTestCase = (person: 'seoyeon' | 'emma', title: string, { id }: TestCaseSection) =>
  send<TestCaseDetail>(person, 'POST', '/api/testcases', { projectId, title, testCaseSectionId: id });

beforeEach(async () => {
  projectId = (await send<{ id: string }>('seoyeon', 'POST', '/api/projects', emptyProject())).id;
  await send('seoyeon', 'POST', `/api/projects/${projectId}/members`, {
    email: 'emma.lindqvist@dalmuri.example',
    role: 'EDITOR',
  });
  booking = await addSection('Booking');
  refunds = await addSection('Refunds');
  seat = await addTestCase('seoyeon', 'Seat', booking);
  price = await addTestCase('seoyeon', 'Price', booking);
});

/** The page of one person, with everything that it can change about the tree. */
async function openTree() {
  const { use } = openSession();
  const snapshot = use(() => useTestCaseEditorSnapshot(projectId));
  await waitFor(() => expect(snapshot.current.isSuccess).toBe(true));
  const writes = use(() => ({
    create: useCreateTestCase(),
    update: useUpdateTestCase(projectId),
    move: useMoveTestCase(projectId),
    remove: useDeleteTestCase(projectId),
    createSection: useCreateTestCaseSection(),
    updateSection: useUpdateTestCaseSection(projectId),
    moveSection: useReorderTestCaseSections(projectId),
    removeSection: useDeleteTestCaseSection(projectId),
  })).current;
  return { use, snapshot, writes, shown: snapshot.current.data as TestCaseHierarchySnapshot };
}

type Tree = Awaited<ReturnType<typeof openTree>>;

const storedTree = async () =>
  (await control.as('emma', 'GET', `/api/testcases/editor-snapshot?projectId=${projectId}`))
    .data as TestCaseHierarchySnapshot;

const rename = ({ writes }: Tree, { steps: _steps, ...seen }: TestCaseDetail, title: string) =>
  writes.update.mutateAsync({ seen, change: { title } });

const colour = ({ writes }: Tree, seen: TestCaseSection, description: string) =>
  writes.updateSection.mutateAsync({ seen, change: { description } });

const moveSeat = ({ writes, shown }: Tree, target: TestCaseSection, beforeId: string | null = null) =>
  writes.move.mutateAsync({
    ...{ projectId, movedId: seat.id, beforeId, afterId: null, targetSectionId: target.id },
    expectedVersion: shown.snapshotVersion,
  });

const remove = ({ writes, shown }: Tree, { id }: TestCaseDetail) =>
  writes.remove.mutateAsync({ id, expectedVersion: shown.snapshotVersion });

const removeSection = ({ writes, shown }: Tree, { id }: TestCaseSection) =>
  writes.removeSection.mutateAsync({ id, expectedVersion: shown.snapshotVersion });

const quickSeries: [string, (tree: Tree) => Promise<unknown>[]][] = [
  ['two colours', (tree) => [colour(tree, booking, '#4C6EF5'), colour(tree, booking, '#12B886')]],
  ['a move and a rename', (tree) => [moveSeat(tree, refunds), rename(tree, seat, 'Window seat')]],
  ['a rename and a move', (tree) => [rename(tree, seat, 'Window seat'), moveSeat(tree, refunds)]],
  ['two renames', (tree) => [rename(tree, seat, 'Aisle seat'), rename(tree, seat, 'Window seat')]],
  [
    'a new test case and the deletion of its section',
    (tree) => [
      tree.writes.create.mutateAsync({
        ...{ projectId, title: 'New', testCaseSectionId: booking.id },
        idempotencyKey: crypto.randomUUID(),
      }),
      removeSection(tree, booking),
    ],
  ],
  ['a move and the deletion of what was moved', (tree) => [moveSeat(tree, refunds), remove(tree, seat)]],
  ['a move and the deletion of its goal', (tree) => [moveSeat(tree, refunds), removeSection(tree, refunds)]],
];

test.each(quickSeries)('%s within the time of one reply are both accepted', async (_name, ask) => {
  const tree = await openTree();
  await act(() => Promise.all(ask(tree)));
});

const emptyStep = { descriptionHTML: null, expectedResultHTML: null, designIds: [], displayOrder: 0 };

const edit = ({ id, updatedAt }: TestCaseDetail, change: object) =>
  send('emma', 'PATCH', `/api/testcases/${id}`, { projectId, expectedUpdatedAt: updatedAt, ...change });

const unseenChanges: [string, () => Promise<unknown>, (tree: Tree) => Promise<unknown>, boolean][] = [
  [
    'deletion of a section in which a colleague has added a test case is refused',
    () => addTestCase('emma', "Emma's", refunds),
    (tree) => removeSection(tree, refunds),
    false,
  ],
  [
    'deletion of a section in which a colleague has written steps is refused',
    () => edit(seat, { steps: [{ ...emptyStep, title: 'Choose' }] }),
    (tree) => removeSection(tree, booking),
    false,
  ],
  [
    'deletion of a test case that a colleague has renamed is refused',
    () => edit(seat, { title: "Emma's" }),
    (tree) => remove(tree, seat),
    false,
  ],
  [
    'move to a place that a colleague has filled is refused',
    () => addTestCase('emma', "Emma's", booking),
    (tree) => moveSeat(tree, booking, price.id),
    false,
  ],
  [
    'deletion of a section that a colleague has left alone is accepted',
    () => addTestCase('emma', "Emma's", refunds),
    (tree) => removeSection(tree, booking),
    true,
  ],
];

const unseenWrites = unseenChanges.flatMap(([name, ...change]) => [
  [name, false, ...change] as const,
  [`${name}, after an own change too`, true, ...change] as const,
]);

test.each(unseenWrites)('the %s', async (_name, hasChanged, changeElsewhere, ask, isAccepted) => {
  const tree = await openTree();
  if (hasChanged) await act(() => rename(tree, price, 'Fare'));
  await changeElsewhere();
  await act(() => tree.snapshot.current.refetch());
  const before = (await storedTree()).snapshotVersion;
  const [outcome] = await act(() => Promise.allSettled([ask(tree)]));
  if (isAccepted) expect(outcome.status).toBe('fulfilled');
  else expect(outcome).toMatchObject({ reason: { status: 409 } });
  expect((await storedTree()).snapshotVersion === before).toBe(!isAccepted);
});

test('what a rename has taken in from a colleague is not deleted before it was seen', async () => {
  const tree = await openTree();
  await edit(seat, { description: "Emma's" });
  const writes = [rename(tree, seat, 'Window seat'), remove(tree, seat)];
  const [renaming, deletion] = await act(() => Promise.allSettled(writes));
  expect([renaming?.status, deletion?.status]).toEqual(['fulfilled', 'rejected']);
});

test('of what a colleague has changed nothing is deleted, however quickly one deletion follows another', async () => {
  const tree = await openTree();
  await act(() => rename(tree, price, 'Fare'));
  const tax = await addTestCase('emma', 'Tax', booking);
  await act(() => tree.snapshot.current.refetch());
  const { data: shown = tree.shown } = tree.snapshot.current;
  for (const testCase of [seat, tax]) await edit(testCase, { description: "Emma's" });
  const outcomes = await act(() =>
    Promise.allSettled([seat, tax].map((testCase) => remove({ ...tree, shown }, testCase))),
  );
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
});

test('what a colleague has changed can be deleted once its details are shown', async () => {
  const tree = await openTree();
  await edit(seat, { description: "Emma's" });
  const details = tree.use(() => useTestCase(seat.id, projectId));
  await waitFor(() => expect(details.current.isSuccess).toBe(true));
  await act(() => remove(tree, seat));
});

test('a new test case stands last also after others were deleted and moved', async () => {
  const [tax, total] = [
    await addTestCase('seoyeon', 'Tax', booking),
    await addTestCase('seoyeon', 'Total', booking),
  ];
  const tree = await openTree();
  for (const testCase of [seat, price]) await act(() => remove(tree, testCase));
  const place = { projectId, beforeId: null, afterId: tax.id, targetSectionId: booking.id };
  const { snapshotVersion: expectedVersion } = tree.shown;
  await act(() => tree.writes.move.mutateAsync({ ...place, movedId: total.id, expectedVersion }));
  const added = {
    projectId,
    title: 'New',
    testCaseSectionId: booking.id,
    idempotencyKey: crypto.randomUUID(),
  };
  await act(() => tree.writes.create.mutateAsync(added));
  const listed = () => tree.snapshot.current.data?.testCases ?? [];
  await waitFor(() => expect(listed().every(({ caseNumber }) => caseNumber !== null)).toBe(true));
  const inOrder = listed().toSorted((one, other) => one.displayOrder - other.displayOrder);
  expect(inOrder.map(({ title }) => title)).toEqual(['Total', 'Tax', 'New']);
});

test('no older title comes back while new ones are being stored', async () => {
  const tree = await openTree();
  const end = control.delay('PATCH /api/testcases/:id', 200);
  const shown: (string | undefined)[] = [];
  const titleOfSeat = () => {
    const { data } = useTestCaseEditorSnapshot(projectId);
    shown.push(data?.testCases.find(({ id }) => id === seat.id)?.title);
  };
  await act(async () => {
    const renames = [rename(tree, seat, 'Aisle seat'), rename(tree, seat, 'Window seat')];
    const first = () => tree.snapshot.current.data?.testCases[0]?.title;
    await waitFor(() => expect(first()).toBe('Window seat'));
    tree.use(titleOfSeat);
    await Promise.all(renames);
  });
  await act(() => tree.snapshot.current.refetch());
  expect(new Set(shown)).toEqual(new Set(['Window seat']));
  end();
});

test('what was opened before an own change may change the rest, but not undo it', async () => {
  const tree = await openTree();
  await act(() => rename(tree, seat, 'Window seat'));
  const { steps: _steps, ...seen } = seat;
  const update = (change: object) => tree.writes.update.mutateAsync({ seen, change });
  await act(() => update({ priority: 'HIGH' }));
  await act(() => expect(update({ title: 'Seat' })).rejects.toMatchObject({ status: 409 }));
});

test('what is dragged out of a section stays on screen while that section is deleted', async () => {
  const tree = await openTree();
  await act(() => Promise.all([moveSeat(tree, refunds), removeSection(tree, booking)]));
  const { testCases } = tree.snapshot.current.data as TestCaseHierarchySnapshot;
  expect(testCases).toMatchObject([{ title: 'Seat', testCaseSection: { title: 'Refunds' } }]);
});
