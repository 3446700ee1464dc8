import { type QueryKey, useMutationState } from '@tanstack/react-query';
import { useMemo } from 'react';
import { changeRecord } from '../cached-views.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';
import { displayOrderStep, findSectionRef } from './test-case-patch.ts';
import type { TestCaseHierarchySnapshot } from './test-case-records.ts';
import type { SectionMoveRequest } from './test-case-sections.ts';
import type { TestCaseMoveRequest } from './test-cases.ts';

/**
 * The hierarchy with the moves that are still under way, so that a dropped row stays where it was dropped. A
 * refused move ends, and with it its place here.
 */
export function useHierarchyWithPendingMoves(
  projectId: string,
  hierarchy: TestCaseHierarchySnapshot | undefined,
): TestCaseHierarchySnapshot | undefined {
  const testCaseMoves = usePendingVariables<TestCaseMoveRequest>(testCaseKeys.moves(projectId));
  const sectionMoves = usePendingVariables<SectionMoveRequest>(testCaseSectionKeys.moves(projectId));
  return useMemo(
    () => hierarchy && applyMoves(hierarchy, testCaseMoves, sectionMoves),
    [hierarchy, testCaseMoves, sectionMoves],
  );
}

function usePendingVariables<Variables>(mutationKey: QueryKey): Variables[] {
  return useMutationState({
    filters: { mutationKey, status: 'pending' },
    select: (mutation) => mutation.state.variables as Variables,
  });
}

export function applyMoves(
  hierarchy: TestCaseHierarchySnapshot,
  testCaseMoves: TestCaseMoveRequest[],
  sectionMoves: SectionMoveRequest[],
): TestCaseHierarchySnapshot {
  if (testCaseMoves.length === 0 && sectionMoves.length === 0) return hierarchy;
  let { testCases, sections } = hierarchy;
  for (const move of sectionMoves) {
    const displayOrder = orderBetween(sections, move);
    sections = changeRecord(sections, move.movedId, (section) => ({ ...section, displayOrder }));
  }
  for (const move of testCaseMoves) {
    const { targetSectionId } = move;
    const displayOrder = orderBetween(testCases, move);
    testCases = changeRecord(testCases, move.movedId, (testCase) => ({
      ...testCase,
      displayOrder,
      ...(targetSectionId !== undefined && {
        testCaseSectionId: targetSectionId,
        testCaseSection: findSectionRef(sections, targetSectionId),
      }),
    }));
  }
  return { ...hierarchy, testCases, sections };
}

function orderBetween(
  records: { id: string; displayOrder: number }[],
  { beforeId, afterId }: { beforeId: string | null; afterId: string | null },
): number {
  const orderOf = (id: string | null) =>
    id === null ? undefined : records.find((record) => record.id === id)?.displayOrder;
  const before = orderOf(beforeId);
  const after = orderOf(afterId);
  if (before !== undefined && after !== undefined) return (before + after) / 2;
  if (before !== undefined) return before + displayOrderStep;
  return after === undefined ? 0 : after - displayOrderStep;
}
