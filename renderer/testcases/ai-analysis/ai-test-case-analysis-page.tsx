/*
 * Reads the two sources that an analysis works from, the mapping and the design graph of a
 * project, and mounts the analysis once both have data. CoveredScreen receives both queries along
 * with the skeleton and the failure message. Test cases are put in tree order on the way, so the
 * analysis gets them in that order.
 */
import { Skeleton } from '@mantine/core';
import { useMemo } from 'react';
import { useDesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { useMappingSnapshot } from '../../core/data/designs/mapping.ts';
import { CoveredScreen } from '../covered-screen.tsx';
import { inTreeOrder } from '../tree/tree-rows.ts';
import './ai-analysis.css';
import { AiTestCaseAnalysis, type AnalysisFrame } from './ai-test-case-analysis.tsx';
import { analysisPart } from './analysis-part.ts';

/**
 * One shared array instead of a new [] for each render: useMemo below compares by identity and
 * would otherwise sort again every time while there is no data.
 */
const none: never[] = [];

/** Mount it with a key of the project. */
export function AiTestCaseAnalysisPage({ projectId, ...frame }: AnalysisFrame & { projectId: string }) {
  const mapping = useMappingSnapshot(projectId);
  const graph = useDesignGraphSnapshot(projectId);
  const { testCaseSections: sections = none, testCases: unsorted = none } = mapping.data ?? {};
  // Hooks must run on every render, so this also runs before the data is there, on two empty
  // lists.
  const testCases = useMemo(() => inTreeOrder(sections, unsorted), [sections, unsorted]);
  return (
    <CoveredScreen
      className="vostrel-testcase-ai-analysis"
      queries={[mapping, graph]}
      fallbackMessageKey="testcases.aiAnalysis.contextSelect.loadError"
      skeleton={skeleton}
    >
      {mapping.data && graph.data && (
        <AiTestCaseAnalysis
          {...frame}
          projectId={projectId}
          project={{
            designs: mapping.data.designs,
            rules: mapping.data.rules,
            ruleGroups: mapping.data.ruleGroups,
            testCases,
            connections: graph.data.connections,
          }}
        />
      )}
    </CoveredScreen>
  );
}

/**
 * Depends on no props or state, so one element serves every render.
 */
const skeleton = (
  <>
    <Skeleton height={56} width="50%" />
    <Skeleton height={48} />
    <div className={analysisPart('options')}>
      <Skeleton height={104} />
      <Skeleton height={104} />
      <Skeleton height={104} />
    </div>
    <Skeleton height={420} />
  </>
);
