import { useMemo } from 'react';
import type { DesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import { toDesignEdges, toDesignPositions } from '../canvas/design-edges.ts';

const none: never[] = [];

/** What the canvas draws of the graph. */
export function useCanvasContent(graph: DesignGraphSnapshot | undefined) {
  return {
    edges: useMemo(() => toDesignEdges(graph?.connections ?? none), [graph?.connections]),
    positions: useMemo(() => toDesignPositions(graph?.designs ?? none), [graph?.designs]),
  };
}
