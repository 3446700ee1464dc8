/*
 * Reads three snapshots of one project and mounts the generation screen once all three hold data;
 * CoveredScreen gets the same queries together with the skeleton and the error text. The data is
 * then split by what the screen needs: designs, rules and groups from the mapping, connections
 * from the graph, sections and version from the tree.
 */
import { Skeleton } from '@mantine/core';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { useTestCaseEditorSnapshot } from '../../core/data/test-cases/test-cases.ts';
import { CoveredScreen } from '../covered-screen.tsx';
import './ai-drafts.css';
import './chosen-designs.css';
import { AiTestCaseGeneration, type GenerationFrame } from './ai-test-case-generation.tsx';
import { generationPart } from './generation-classes.ts';

type Props = GenerationFrame & {
  projectId: string;
  /** The section that was open when drafts were asked for. */
  requestedSectionId: string | null;
};

/** Mount it with a key of the project and the requested section. */
export function AiTestCaseGenerationPage({ projectId, requestedSectionId, ...frame }: Props) {
  // Sections and snapshotVersion come from this one read, so the version sent when drafts are
  // applied belongs to the sections on offer.
  const tree = useTestCaseEditorSnapshot(projectId);
  const mapping = useMappingSnapshot(projectId);
  const graph = useDesignGraphSnapshot(projectId);
  return (
    <CoveredScreen
      className="vostrel-testcase-ai-generation"
      queries={[tree, mapping, graph]}
      fallbackMessageKey="testcases.editorSnapshot.loadError"
      skeleton={skeleton}
    >
      {tree.data && mapping.data && graph.data && (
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
      )}
    </CoveredScreen>
  );
}

/**
 * Declared below the component that uses it, which works because it is read at render, after the
 * module has run.
 */
const skeleton = (
  <>
    <Skeleton height={52} width="50%" />
    <div className={generationPart('panes')}>
      <Skeleton height={420} />
      <Skeleton height={420} />
    </div>
  </>
);
