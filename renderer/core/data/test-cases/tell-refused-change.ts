import type { QueryClient } from '@tanstack/react-query';
import { showRefusedChange } from '../../errors/show-api-error-modal.tsx';
import { getHierarchy, getMapping } from './test-case-views.ts';

/** Tells that a deletion, a move or a colour wasn't stored, and of which section or test case. */
export function tellRefusedChange(client: QueryClient, projectId: string, id: string, error: unknown): void {
  const tree = getHierarchy(client, projectId);
  const mapping = getMapping(client, projectId);
  const sections = tree?.sections ?? mapping?.testCaseSections ?? [];
  const testCases = tree?.testCases ?? mapping?.testCases ?? [];
  showRefusedChange(error, [...sections, ...testCases].find((record) => record.id === id)?.title);
}
