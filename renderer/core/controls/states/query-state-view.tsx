import type { UseQueryResult } from '@tanstack/react-query';
import { readingState } from '../../data/reading/reading-state.ts';
import { WorkspaceStateView, type WorkspaceStateViewProps } from './workspace-state-view.tsx';

type Props = Pick<WorkspaceStateViewProps, 'message' | 'onClose' | 'className' | 'centered'> & {
  query: Pick<
    UseQueryResult<unknown, unknown>,
    'data' | 'error' | 'failureReason' | 'fetchStatus' | 'isFetching' | 'refetch'
  >;
  /** False while nothing can be read, as when offline. */
  enabled?: boolean;
};

/** Says how far a reading is, and what is wrong from its first failure on. Takes no room once all is well. */
export function QueryStateView({ query, enabled = true, ...view }: Props) {
  const reading = readingState(query);
  return (
    <WorkspaceStateView
      {...view}
      loading={enabled && reading.status === 'loading'}
      error={'reason' in reading ? reading.reason : query.error}
      retry={enabled ? () => void query.refetch() : undefined}
      isRetrying={query.isFetching}
    />
  );
}
