import { useMemo } from 'react';
import { usePendingVariables } from '../pending-variables.ts';
import { moveSection, moveTestCase } from './moves.ts';
import { testCaseKeys, testCaseSectionKeys } from './test-case-keys.ts';
import type {
  SectionMoveRequest,
  TestCaseHierarchySnapshot,
  TestCaseMoveRequest,
} from './test-case-records.ts';

/**
 * The hierarchy with the moves that are still under way, so that a dropped row stays where it was dropped. The row of
 * a refused move returns to its old place.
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

export function applyMoves(
  hierarchy: TestCaseHierarchySnapshot,
  testCaseMoves: TestCaseMoveRequest[],
  sectionMoves: SectionMoveRequest[],
): TestCaseHierarchySnapshot {
  return testCaseMoves.reduce(moveTestCase, sectionMoves.reduce(moveSection, hierarchy));
}
