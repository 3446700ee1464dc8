import { type Edge, type EdgeProps, ReactFlow } from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import { useId, useMemo } from 'react';
import { stillFlow } from '../../core/controls/still-flow.ts';
import './archived-flow-graph.css';
import { type ArchivedDesignNode, FlowDesign } from './flow-design.tsx';
import { flowLinePath } from './flow-line.ts';
import {
  FLOW_GRAPH_LAYOUT,
  type FlowGraphConnection,
  type FlowGraphDesign,
  layoutArchivedFlowGraph,
} from './layout-archived-flow-graph.ts';

type Props = {
  designs: readonly FlowGraphDesign[];
  connections: readonly FlowGraphConnection[];
  selectedDesignId: string | null;
  onSelectDesign: (design: FlowGraphDesign) => void;
  emptyLabel: string;
  /** Draws large designs with their images. */
  showImages?: boolean;
  imageUnavailableLabel?: string;
};

type FlowLine = Edge<{ path: string }>;

/** Around the designs, so that lines which dip below them are not cut off. */
const margin = 16;
const viewport = { x: margin, y: margin, zoom: 1 };
const nodeTypes = { design: FlowDesign };
const edgeTypes = { line: FlowLineView };

/** The flow of designs as it was stored, one column for each step. It scrolls, but is neither zoomed nor moved. */
export function ArchivedFlowGraph(props: Props) {
  const { designs, emptyLabel, onSelectDesign } = props;
  const id = useId().replaceAll(':', '');
  const arrowId = `flow-chart-arrow-${id}`;
  const { nodes, edges, width, height } = useFlow(props, arrowId);

  if (designs.length === 0) return <div className="vostrel-flowchart-archive__empty">{emptyLabel}</div>;
  return (
    <div className="vostrel-flowchart-archive__scroller archived-flow-graph-scroller">
      <div className="vostrel-flowchart-archive__canvas archived-flow-graph-canvas" style={{ width, height }}>
        <div className="vostrel-flowchart-archive__view" style={{ inset: -margin }}>
          <ReactFlow
            id={id}
            className="vostrel-flowchart-archive__flow"
            width={width + 2 * margin}
            height={height + 2 * margin}
            nodes={nodes}
            edges={edges}
            nodeTypes={nodeTypes}
            edgeTypes={edgeTypes}
            // Also hears the design's own button, which the keyboard reaches.
            onNodeClick={(_event, { data }) => onSelectDesign(data.design)}
            defaultViewport={viewport}
            {...stillFlow}
            {...fixedView}
          >
            <svg className="vostrel-flowchart-archive__markers" aria-hidden>
              <marker
                id={arrowId}
                className="vostrel-flowchart-archive__arrow"
                markerWidth={7}
                markerHeight={7}
                refX={6}
                refY={3.5}
                orient="auto"
              >
                <path d="M 0 0 L 7 3.5 L 0 7 z" />
              </marker>
            </svg>
          </ReactFlow>
        </div>
      </div>
    </div>
  );
}

/** Leaves the wheel and every key to the page. */
const fixedView = {
  minZoom: 1,
  maxZoom: 1,
  panOnDrag: false,
  zoomOnScroll: false,
  zoomOnPinch: false,
  zoomOnDoubleClick: false,
  preventScrolling: false,
  disableKeyboardA11y: true,
  deleteKeyCode: null,
  selectionKeyCode: null,
  multiSelectionKeyCode: null,
  panActivationKeyCode: null,
  zoomActivationKeyCode: null,
} as const;

function useFlow(props: Props, arrowId: string) {
  const { designs, connections, selectedDesignId, showImages = false, imageUnavailableLabel = '' } = props;
  const size = showImages ? largeDesign : smallDesign;
  const layout = useMemo(
    () => layoutArchivedFlowGraph(designs, connections, size.width, size.height),
    [designs, connections, size],
  );
  const nodes = useMemo(
    () =>
      layout.designs.map(
        ({ x, y, ...design }): ArchivedDesignNode => ({
          ...size,
          id: design.id,
          type: 'design',
          position: { x, y },
          data: { design, isSelected: design.id === selectedDesignId, showImages, imageUnavailableLabel },
        }),
      ),
    [layout, size, selectedDesignId, showImages, imageUnavailableLabel],
  );
  const edges = useMemo(
    () =>
      connections.flatMap(({ id, sourceDesignSnapshotId, targetDesignSnapshotId }): FlowLine[] => {
        const source = layout.byId.get(sourceDesignSnapshotId);
        const target = layout.byId.get(targetDesignSnapshotId);
        if (!source || !target) return [];
        return [
          {
            id,
            type: 'line',
            source: source.id,
            target: target.id,
            data: { path: flowLinePath(source, target, size) },
            markerEnd: arrowId,
            domAttributes: { 'aria-hidden': true },
          },
        ];
      }),
    [layout, connections, size, arrowId],
  );
  return { nodes, edges, width: layout.width, height: layout.height };
}

const smallDesign = { width: FLOW_GRAPH_LAYOUT.nodeWidth, height: FLOW_GRAPH_LAYOUT.nodeHeight };
const largeDesign = { width: 200, height: 200 };

function FlowLineView({ data, markerEnd }: EdgeProps<FlowLine>) {
  return <path className="vostrel-flowchart-archive__line" d={data?.path} markerEnd={markerEnd} />;
}
