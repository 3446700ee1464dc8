import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { useDiscoveryResults } from '../../../core/data/discovery/use-discovery-run.ts';
import { useOnlineStatus } from '../../../core/transport/online-status.ts';
import { DiscoveryEventFeed } from '../feed/discovery-event-feed.tsx';
import { DiscoveryResultsCard } from './discovery-results-card.tsx';

type Props = {
  projectId: string;
  runId: string;
  state: DiscoveryState;
  isReading: boolean;
};

/** What came of an exploration, and the requests that it took. */
export function FinishedRun({ projectId, runId, state, isReading }: Props) {
  const isOnline = useOnlineStatus();
  const results = useDiscoveryResults(projectId, runId, isReading);
  return (
    <>
      <DiscoveryResultsCard
        data={results.data}
        errorCode={state.errorCode}
        loading={results.isFetching}
        error={results.isError || !isOnline}
        onRetry={() => void results.refetch()}
      />
      {state.diagnostics && (
        <DiscoveryEventFeed
          events={[]}
          diagnostics={state.diagnostics}
          phase={state.phase}
          loading={false}
          fetching={false}
          error={null}
          onRetry={() => {}}
        />
      )}
    </>
  );
}
