import { expect, test } from 'vitest';
import { emptyHistory, type NavigationEntry, navigationHistoryReducer } from './navigation-history.ts';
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
