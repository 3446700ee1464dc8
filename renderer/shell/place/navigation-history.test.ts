import { expect, test } from 'vitest';
import {
  emptyHistory,
  type NavigationEntry,
  type NavigationHistory,
  navigationHistoryReducer,
} from './navigation-history.ts';
import { defaultProjectView } from './project-view.ts';

const entry = (projectId: string): NavigationEntry => ({
  projectId,
  shellTab: 'workspace',
  view: defaultProjectView(),
  editCaseId: null,
});

/** Records projects by their names and moves to positions, and tells where that leads. */
function travel(...steps: (string | number)[]) {
  const { entries, index } = steps.reduce(
    (history, step) =>
      navigationHistoryReducer(
        history,
        typeof step === 'number' ? { type: 'move', index: step } : { type: 'record', entry: entry(step) },
      ),
    emptyHistory,
  );
  return [entries.map(({ projectId }) => projectId).join(' '), index];
}

test('a new place after going back replaces the way forward', () => {
  expect(travel('a', 'a', 'b', 'c', 0)).toEqual(['a b c', 0]);
  expect(travel('a', 'b', 'c', 0, 'a')).toEqual(['a b c', 0]);
  expect(travel('a', 'b', 'c', 0, 'd')).toEqual(['a d', 1]);
  expect(travel('a', 'b', -1)).toEqual(['a b', 1]);
  expect(travel('a', 'b', 2)).toEqual(['a b', 1]);
});

test('the oldest of more than a hundred places is forgotten', () => {
  const places = Array.from({ length: 101 }, (_, position) => `p${position}`);
  expect(travel(...places)).toEqual([places.slice(1).join(' '), 99]);
});

const visit = (history: NavigationHistory, ...places: NavigationEntry[]) =>
  places.reduce((from, place) => navigationHistoryReducer(from, { type: 'record', entry: place }), history);
const open = { ...defaultProjectView().snapshotSelection, snapshotId: 's1', drawer: 'testcases' } as const;
const design = '/projects/a/workspace/d1';

test.for([
  ['a test case', { tab: 'cases' }, { caseId: 't1' }],
  ['a saved design', { tab: 'snapshots' }, { snapshotSelection: open }],
  ['an image editor', { tab: 'workspace', target: design }, { target: `${design}?uploadImage=true` }],
] as const)('whoever closes %s goes on from the screen below, both ways', ([, screen, opened]) => {
  const below = { ...entry('a'), view: { ...defaultProjectView(), ...screen } };
  const above = { ...below, view: { ...below.view, ...opened } };
  // A link may have led there past the screen below.
  for (const way of [[below, above], [above]]) {
    const visited = visit(emptyHistory, entry('a'), ...way, entry('b'));
    const back = navigationHistoryReducer(visited, { type: 'move', index: way.length });
    expect(visit(back, below)).toEqual({ entries: [entry('a'), below, entry('b')], index: 1 });
  }
});

test('an editor that was closed is forgotten, too', () => {
  const list = { ...entry('a'), view: { ...defaultProjectView(), tab: 'cases' } } as const;
  const details = { ...list, view: { ...list.view, caseId: 't1' } };
  const editor = { ...list, editCaseId: 't1' };
  const edited = visit(emptyHistory, entry('a'), list, details, editor, details);
  expect(edited.entries).toEqual([entry('a'), list, details]);
  expect(visit(edited, editor, list).entries).toEqual([entry('a'), list]);
});

test('a form is forgotten once it was left for another screen, and waits behind a tool', () => {
  const all = {
    ...entry('a'),
    view: { ...defaultProjectView(), tab: 'milestones', milestoneGroup: 'all' },
  } as const;
  const form = { ...all, view: { ...all.view, target: '/projects/a/milestones/create' } };
  // A new milestone shows among the open ones.
  const open = { ...all, view: { ...all.view, milestoneGroup: 'open' } } as const;
  expect(visit(emptyHistory, all, form, open).entries).toEqual([all, open]);
  expect(visit(emptyHistory, all, form, all).entries).toEqual([all]);
  const tool = { ...form, shellTab: 'discovery' } as const;
  const behind = visit(emptyHistory, all, form, tool);
  expect(behind.entries).toEqual([all, form, tool]);
  const back = navigationHistoryReducer(behind, { type: 'move', index: 1 });
  expect(visit(back, entry('b')).entries).toEqual([all, entry('b')]);
});
