import { Skeleton } from '@mantine/core';
import { useRef } from 'react';
import { CapacityErrorPanel } from '../../core/controls/capacity-error-panel.tsx';
import { DetailPage } from '../../core/controls/detail-page.tsx';
import { QueryRetryStatus } from '../../core/controls/query-retry-status.tsx';
import { useFocusBehind } from '../../core/controls/use-focus-behind.ts';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import './ai-analysis.css';
import { AiTestCaseAnalysis, type AnalysisFrame } from './ai-test-case-analysis.tsx';
import { analysisPart } from './analysis-part.ts';

/** Mount it with a key of the project. */
export function AiTestCaseAnalysisPage({ projectId, ...frame }: AnalysisFrame & { projectId: string }) {
  const mapping = useMappingSnapshot(projectId);
  const graph = useDesignGraphSnapshot(projectId);
  const queries = [mapping, graph];
  const hasFailed = queries.some(({ isError }) => isError);
  const screen = useRef<HTMLDivElement>(null);
  useFocusBehind(screen, hasFailed);

  return (
    <DetailPage className="vostrel-testcase-ai-analysis">
      {hasFailed && (
        <CapacityErrorPanel
          queries={queries}
          fallbackMessageKey="testcases.aiAnalysis.contextSelect.loadError"
        />
      )}
      {mapping.data && graph.data ? (
        // A failure covers the screen, whose result took minutes and comes back with the next good reading.
        <div ref={screen} className={analysisPart('screen')} hidden={hasFailed}>
          <AiTestCaseAnalysis
            {...frame}
            projectId={projectId}
            project={{
              designs: mapping.data.designs,
              rules: mapping.data.rules,
              ruleGroups: mapping.data.ruleGroups,
              testCases: mapping.data.testCases,
              connections: graph.data.connections,
            }}
          />
        </div>
      ) : (
        !hasFailed && <LoadingScreen failureCount={Math.max(...queries.map((query) => query.failureCount))} />
      )}
    </DetailPage>
  );
}

function LoadingScreen({ failureCount }: { failureCount: number }) {
  return (
    <div className={analysisPart('screen')} aria-busy>
      <Skeleton height={56} width="50%" />
      <QueryRetryStatus failureCount={failureCount} />
      <Skeleton height={48} />
      <div className={analysisPart('options')}>
        <Skeleton height={104} />
        <Skeleton height={104} />
        <Skeleton height={104} />
      </div>
      <Skeleton height={420} />
    </div>
  );
}
