import { useCallback, useMemo } from 'react';
import type { DesignGraphSnapshot } from '../../core/data/designs/design-graph.ts';
import type { LayoutDraft } from '../../core/data/designs/design-layout-saver.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { toDesignEdges, toDesignPositions } from '../canvas/design-edges.ts';

const none: never[] = [];

/** What the canvas draws: each design where the user has put it, also while that is still to be saved. */
export function useCanvasContent(
  designs: readonly Design[],
  graph: DesignGraphSnapshot | undefined,
  drafts: ReadonlyMap<string, LayoutDraft>,
) {
  const withDrafts = useCallback(
    (shown: readonly Design[]) =>
      drafts.size === 0
        ? shown
        : shown.map((design) => {
            const { requestId: _requestId, ...draft } = drafts.get(design.id) ?? { requestId: '' };
            return drafts.has(design.id) ? { ...design, ...draft } : design;
          }),
    [drafts],
  );
  return {
    designs: useMemo(() => withDrafts(designs), [withDrafts, designs]),
    edges: useMemo(() => toDesignEdges(graph?.connections ?? none), [graph?.connections]),
    positions: useMemo(
      () => toDesignPositions(withDrafts(graph?.designs ?? none)),
      [withDrafts, graph?.designs],
    ),
  };
}
