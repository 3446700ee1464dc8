import { useMemo, useRef } from 'react';
import './archived-flow-graph.css';
import { FlowDrawing } from './flow-drawing.tsx';
import { drawnIn, partsOf } from './graph-parts.ts';
import {
  FLOW_GRAPH_LAYOUT,
  type FlowGraphConnection,
  type FlowGraphDesign,
  layoutArchivedFlowGraph,
} from './layout-archived-flow-graph.ts';
import { useNearParts } from './use-near-parts.ts';

type Props = {
  designs: readonly FlowGraphDesign[];
  connections: readonly FlowGraphConnection[];
  selectedDesignId: string | null;
  /** Without it the graph is only looked at. */
  onSelectDesign?: (design: FlowGraphDesign) => void;
  emptyLabel: string;
  /** Draws large designs with their images. */
  showImages?: boolean;
  imageUnavailableLabel?: string;
};

const smallDesign = { width: FLOW_GRAPH_LAYOUT.nodeWidth, height: FLOW_GRAPH_LAYOUT.nodeHeight };
const largeDesign = { width: 200, height: 200 };

/** The flow of designs as it was stored, one column for each step. It scrolls, but is neither zoomed nor moved. */
export function ArchivedFlowGraph({ emptyLabel, ...graph }: Props) {
  if (graph.designs.length > 0) return <Graph {...graph} />;
  return <div className="vostrel-flowchart-archive__empty">{emptyLabel}</div>;
}

function Graph({ designs, connections, showImages = false, ...drawing }: Omit<Props, 'emptyLabel'>) {
  const size = showImages ? largeDesign : smallDesign;
  const layout = useMemo(
    () => layoutArchivedFlowGraph(designs, connections, size.width, size.height),
    [designs, connections, size],
  );
  const canvas = useRef<HTMLDivElement>(null);
  // A list may hold hundreds of flows, and a flow a thousand designs: all have their room from the start, but only what
  // is about to be seen is drawn.
  const parts = useMemo(() => partsOf(layout), [layout]);
  const near = useNearParts(canvas, parts);
  const drawn = useMemo(() => drawnIn(near, layout, connections), [near, layout, connections]);
  return (
    <div className="vostrel-flowchart-archive__scroller archived-flow-graph-scroller">
      <div
        ref={canvas}
        className="vostrel-flowchart-archive__canvas archived-flow-graph-canvas"
        style={{ width: layout.width, height: layout.height }}
      >
        {parts.map(({ key, ...place }) => (
          <span key={key} data-part={key} className="vostrel-flowchart-archive__part" style={place} />
        ))}
        {drawn && <FlowDrawing {...drawn} size={size} showImages={showImages} {...drawing} />}
      </div>
    </div>
  );
}
