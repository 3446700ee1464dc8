import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { changeRecord, editView, editViews, otherPending } from '../cached-views.ts';
import { mappingSnapshotKey, mappingSnapshotKeys } from '../designs/design-keys.ts';
import type { MappedTestCase, MappingSnapshot } from '../designs/mapping.ts';
import type { Paged } from '../paged.ts';
import { descendantSectionIds } from './section-tree.ts';
import { testCaseKeys } from './test-case-keys.ts';
import { findSectionRef, stepDesignIdsOf } from './test-case-patch.ts';
import type {
  TestCase,
  TestCaseDetail,
  TestCaseHierarchySnapshot,
  TestCaseMoveRequest,
  TestCaseSection,
} from './test-case-records.ts';

/**
 * The cached views that show a project's test cases: the hierarchy snapshot, the mapping snapshot under each filter of
 * designs, details and lists. A change goes into all of them or the screens contradict each other; a view that isn't
 * cached stays that way.
 */

type TestCaseList = Pick<Paged<TestCase>, 'data' | 'total'> | TestCase[];

export function getHierarchy(client: QueryClient, projectId: string) {
  return client.getQueryData<TestCaseHierarchySnapshot>(testCaseKeys.hierarchy(projectId));
}

export function getMapping(client: QueryClient, projectId: string) {
  return client.getQueryData<MappingSnapshot>(mappingSnapshotKey(projectId));
}

export function editHierarchy(
  client: QueryClient,
  projectId: string,
  edit: (snapshot: TestCaseHierarchySnapshot) => TestCaseHierarchySnapshot,
): void {
  editView(client, testCaseKeys.hierarchy(projectId), edit);
}

function editMapping(
  client: QueryClient,
  projectId: string,
  edit: (snapshot: MappingSnapshot) => MappingSnapshot,
): void {
  editViews(client, mappingSnapshotKeys.project(projectId), edit);
}

type Tree<Entry> = { testCases: Entry[]; sections: TestCaseSection[] };

/** Changes the tree in every snapshot that holds it. */
export function editTree(
  client: QueryClient,
  projectId: string,
  edit: <Entry extends TestCase>(tree: Tree<Entry>) => Tree<Entry>,
): void {
  editHierarchy(client, projectId, (snapshot) => ({ ...snapshot, ...edit(snapshot) }));
  editMapping(client, projectId, (snapshot) => {
    const { testCases, sections } = edit({ ...snapshot, sections: snapshot.testCaseSections });
    return { ...snapshot, testCases, testCaseSections: sections };
  });
}

function testCaseListQueries(client: QueryClient, projectId: string): [QueryKey, TestCaseList | undefined][] {
  return client.getQueriesData<TestCaseList>({ queryKey: testCaseKeys.lists(projectId) });
}

/** The keys of all views that list a project's test cases and, if one is named, of its detail. */
export const testCaseViews = (projectId: string, testCaseId?: string): QueryKey[] => [
  testCaseKeys.hierarchy(projectId),
  mappingSnapshotKeys.project(projectId),
  testCaseKeys.lists(projectId),
  ...(testCaseId ? [testCaseKeys.detail(testCaseId, projectId)] : []),
];

export function addTestCase(client: QueryClient, testCase: TestCase, stepDesignIds: string[]): void {
  editHierarchy(client, testCase.projectId, (snapshot) => ({
    ...snapshot,
    testCases: [...snapshot.testCases, testCase],
  }));
  editMapping(client, testCase.projectId, (snapshot) => ({
    ...snapshot,
    testCases: [...snapshot.testCases, { ...testCase, designIds: [], stepDesignIds }],
  }));
}

/**
 * Puts the service's record where the placeholder of its create stands. A create that is sent again because its reply
 * was lost may already be listed: the second reply tells how the record was at first, not what has become of it.
 */
export function settlePlaceholder(
  client: QueryClient,
  projectId: string,
  placeholderId: string,
  record: TestCaseDetail,
): void {
  const { steps: _steps, ...listed } = record;
  const settle = <Entry extends TestCase>(testCases: Entry[], entry: Entry) =>
    testCases.some(({ id }) => id === record.id)
      ? testCases.filter(({ id }) => id !== placeholderId)
      : changeRecord(testCases, placeholderId, ({ displayOrder }) => ({
          ...entry,
          // Own moves may have left higher numbers than the service has.
          displayOrder: Math.max(displayOrder, entry.displayOrder),
        }));
  editHierarchy(client, projectId, (snapshot) => ({
    ...snapshot,
    testCases: settle(snapshot.testCases, listed),
  }));
  const mapped: MappedTestCase = { ...listed, designIds: [], stepDesignIds: stepDesignIdsOf(record) };
  editMapping(client, projectId, (snapshot) => ({
    ...snapshot,
    testCases: settle(snapshot.testCases, mapped),
  }));
  client.setQueryData<TestCaseDetail>(testCaseKeys.detail(record.id, projectId), (known) => known ?? record);
}

/** Changes a test case wherever it is listed, and in its detail. */
export function changeTestCase(
  client: QueryClient,
  projectId: string,
  id: string,
  change: <Entry extends TestCase>(entry: Entry) => Entry,
): void {
  editHierarchy(client, projectId, (snapshot) => ({
    ...snapshot,
    testCases: changeRecord(snapshot.testCases, id, change),
  }));
  editMapping(client, projectId, (snapshot) => ({
    ...snapshot,
    testCases: changeRecord(snapshot.testCases, id, change),
  }));
  editView<TestCaseDetail>(client, testCaseKeys.detail(id, projectId), change);
  for (const [queryKey] of testCaseListQueries(client, projectId)) {
    editView<TestCaseList>(client, queryKey, (list) => changeInList(list, id, change));
  }
}

function changeInList(list: TestCaseList, id: string, change: (entry: TestCase) => TestCase) {
  return Array.isArray(list)
    ? changeRecord(list, id, change)
    : { ...list, data: changeRecord(list.data, id, change) };
}

/** Puts the service's record into every view after an update. */
export function settleTestCase(
  client: QueryClient,
  projectId: string,
  record: TestCaseDetail,
  isMoved: boolean,
): void {
  listTestCase(client, projectId, record, isMoved);
  client.setQueryData(testCaseKeys.detail(record.id, projectId), record);
}

/** Shows what was read of a test case in the lists, too, where it is still the older one. */
export function listNewer(client: QueryClient, projectId: string, record: TestCaseDetail): void {
  const lists = [getHierarchy(client, projectId), getMapping(client, projectId)];
  const listed = lists.flatMap((list) => list?.testCases.find(({ id }) => id === record.id) ?? []);
  if (listed.some(({ updatedAt }) => updatedAt < record.updatedAt))
    listTestCase(client, projectId, record, false);
}

/**
 * Unless an update has moved the test case, it keeps its place in the lists: the service may number a section anew, which
 * shows only when all of it is read.
 */
function listTestCase(
  client: QueryClient,
  projectId: string,
  record: TestCaseDetail,
  isMoved: boolean,
): void {
  const { steps: _steps, ...listed } = record;
  const stepDesignIds = stepDesignIdsOf(record);
  const sections = getHierarchy(client, projectId)?.sections ?? [];
  changeTestCase(client, projectId, record.id, (entry) => ({
    ...entry,
    ...listed,
    ...(!isMoved && isIn(entry, listed.testCaseSectionId) && { displayOrder: entry.displayOrder }),
    testCaseSection: listed.testCaseSection ?? findSectionRef(sections, listed.testCaseSectionId),
    ...('stepDesignIds' in entry && { stepDesignIds }),
  }));
}

const isIn = ({ testCaseSectionId }: TestCase, sectionId: string | null) => testCaseSectionId === sectionId;

/** Takes test cases out of every view that lists them. */
export function removeTestCases(
  client: QueryClient,
  projectId: string,
  isRemoved: (testCase: TestCase) => boolean,
): void {
  const keep = <Entry extends TestCase>(testCases: Entry[]) => testCases.filter((entry) => !isRemoved(entry));
  editHierarchy(client, projectId, (snapshot) => ({ ...snapshot, testCases: keep(snapshot.testCases) }));
  editMapping(client, projectId, (snapshot) => ({ ...snapshot, testCases: keep(snapshot.testCases) }));
  for (const [queryKey] of testCaseListQueries(client, projectId)) {
    editView<TestCaseList>(client, queryKey, (list) => {
      if (Array.isArray(list)) return keep(list);
      const data = keep(list.data);
      return { ...list, data, total: list.total && list.total - (list.data.length - data.length) };
    });
  }
}

export function editSections(
  client: QueryClient,
  projectId: string,
  edit: (sections: TestCaseSection[]) => TestCaseSection[],
): void {
  editHierarchy(client, projectId, (snapshot) => ({ ...snapshot, sections: edit(snapshot.sections) }));
  editMapping(client, projectId, (snapshot) => ({
    ...snapshot,
    testCaseSections: edit(snapshot.testCaseSections),
  }));
}

/** The same for a section. One that was deleted meanwhile isn't added again. */
export function settleSection(
  client: QueryClient,
  projectId: string,
  section: TestCaseSection,
  isMoved: boolean,
): void {
  const { id, title, parentSectionId } = section;
  editTree(client, projectId, ({ sections, testCases }) => ({
    sections: changeRecord(sections, id, (entry) => {
      const keepsPlace = !isMoved && entry.parentSectionId === parentSectionId;
      return keepsPlace ? { ...section, displayOrder: entry.displayOrder } : section;
    }),
    testCases: testCases.some(({ testCaseSection: ref }) => ref?.id === id && ref.title !== title)
      ? testCases.map((one) => (isIn(one, id) ? { ...one, testCaseSection: { id, title } } : one))
      : testCases,
  }));
}

/**
 * Takes a section with all below it out of the snapshots, including the test cases that are in it once the pending
 * moves are done.
 */
export function removeSection(client: QueryClient, projectId: string, id: string): void {
  const sections =
    getHierarchy(client, projectId)?.sections ?? getMapping(client, projectId)?.testCaseSections ?? [];
  const removed = new Set<string | null>(descendantSectionIds(sections, id));
  editSections(client, projectId, (all) => all.filter((section) => !removed.has(section.id)));
  const moves = otherPending<TestCaseMoveRequest>(client, testCaseKeys.moves(projectId));
  const goals = new Map(moves.map(({ movedId, targetSectionId }) => [movedId, targetSectionId]));
  removeTestCases(client, projectId, ({ id, testCaseSectionId }) => {
    const goal = goals.get(id);
    return removed.has(goal === undefined ? testCaseSectionId : goal);
  });
}

/** The title of a section or a test case, if one of the lists that were read has it. */
export function titleOf(client: QueryClient, projectId: string, id: string): string | undefined {
  const tree = getHierarchy(client, projectId);
  const mapping = getMapping(client, projectId);
  const sections = tree?.sections ?? mapping?.testCaseSections ?? [];
  const testCases = tree?.testCases ?? mapping?.testCases ?? [];
  return [...sections, ...testCases].find((record) => record.id === id)?.title;
}
