import { expect, test } from 'vitest';
import { applyMoves } from './pending-moves.ts';
import type { TestCaseHierarchySnapshot } from './test-case-records.ts';

test('moves under way show their rows where they were dropped, each on top of the one before', () => {
  const testCases = ['a', 'b', 'c', 'd'].map((id, displayOrder) => ({
    id,
    displayOrder,
    testCaseSectionId: 's',
  }));
  const sections = [{ id: 't', title: 'Target', displayOrder: 0 }];
  const hierarchy = { testCases, sections } as unknown as TestCaseHierarchySnapshot;
  const move = (movedId: string, beforeId: string | null, afterId: string | null, targetSectionId?: string) =>
    ({ movedId, beforeId, afterId, targetSectionId }) as Parameters<typeof applyMoves>[1][number];

  const moved = applyMoves(
    hierarchy,
    [move('a', 'b', 'c'), move('d', 'b', 'a'), move('c', null, null, 't')],
    [],
  ).testCases.toSorted((a, b) => a.displayOrder - b.displayOrder);
  const idsIn = (id: string) => moved.filter((row) => row.testCaseSectionId === id).map((row) => row.id);
  expect(idsIn('s')).toEqual(['b', 'd', 'a']);
  expect(moved.find(({ id }) => id === 'c')?.testCaseSection).toEqual({ id: 't', title: 'Target' });
  expect(applyMoves(hierarchy, [], [])).toBe(hierarchy);
});
