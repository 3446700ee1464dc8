import { Skeleton } from '@mantine/core';
import { useRef } from 'react';
import { CapacityErrorPanel } from '../../core/controls/capacity-error-panel.tsx';
import { DetailPage } from '../../core/controls/detail-page.tsx';
import { QueryRetryStatus } from '../../core/controls/query-retry-status.tsx';
import { useFocusBehind } from '../../core/controls/use-focus-behind.ts';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';
import './ai-drafts.css';
import './chosen-designs.css';
import { AiTestCaseGeneration, type GenerationFrame } from './ai-test-case-generation.tsx';
import { generationPart } from './field-classes.ts';

type Props = GenerationFrame & {
  projectId: string;
  /** The section that was open when drafts were asked for. */
  requestedSectionId: string | null;
};

/** Mount it with a key of the project and the requested section. */
export function AiTestCaseGenerationPage({ projectId, requestedSectionId, ...frame }: Props) {
  const tree = useTestCaseEditorSnapshot(projectId);
  const mapping = useMappingSnapshot(projectId);
  const graph = useDesignGraphSnapshot(projectId);
  const queries = [tree, mapping, graph];
  const hasFailed = queries.some(({ isError }) => isError);
  const screen = useRef<HTMLDivElement>(null);
  useFocusBehind(screen, hasFailed);

  const isComplete = tree.data && mapping.data && graph.data;
  return (
    <DetailPage className="vostrel-testcase-ai-generation">
      {hasFailed && (
        <CapacityErrorPanel queries={queries} fallbackMessageKey="testcases.editorSnapshot.loadError" />
      )}
      {isComplete ? (
        // A failure covers the screen, whose drafts were paid for and come back with the next good reading.
        <div ref={screen} className={generationPart('screen')} hidden={hasFailed}>
          <AiTestCaseGeneration
            {...frame}
            projectId={projectId}
            project={{
              designs: mapping.data.designs,
              rules: mapping.data.rules,
              ruleGroups: mapping.data.ruleGroups,
              connections: graph.data.connections,
            }}
            sections={tree.data.sections}
            initialSectionId={requestedSectionId}
            expectedVersion={tree.data.snapshotVersion}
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
    <div className={generationPart('screen')} aria-busy>
      <Skeleton height={52} width="50%" />
      <div className={generationPart('panes')}>
        <Skeleton height={420} />
        <Skeleton height={420} />
      </div>
      <QueryRetryStatus failureCount={failureCount} />
    </div>
  );
}
