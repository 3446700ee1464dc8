import type { QueryClient } from '@tanstack/react-query';
import { showRefusedChange } from '../../errors/show-api-error-modal.tsx';
import { titleOf } from './test-case-views.ts';

/** Tells that a deletion, a move or a colour wasn't stored, and of which section or test case. */
export function tellRefusedChange(client: QueryClient, projectId: string, id: string, error: unknown): void {
  showRefusedChange(error, titleOf(client, projectId, id));
}
