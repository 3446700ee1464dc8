import { useMemo } from 'react';
import type { DesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { toDesignEdges } from '../canvas/design-edges.ts';
import { toDesignPositions } from '../canvas/design-positions.ts';

const none: never[] = [];

/** What the canvas draws of the graph. `designs` are all that are known, also those that a filter hides. */
export function useCanvasContent(graph: DesignGraphSnapshot | undefined, designs: readonly Design[]) {
  const { connections = none, designs: newest } = graph ?? {};
  return {
    edges: useMemo(() => toDesignEdges(connections), [connections]),
    positions: useMemo(() => {
      // Free places can only be told once all designs are known.
      const known = new Map((newest ? [...designs, ...newest] : none).map((design) => [design.id, design]));
      return toDesignPositions([...known.values()]);
    }, [designs, newest]),
  };
}
