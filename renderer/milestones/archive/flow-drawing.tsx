import { type Edge, type EdgeProps, ReactFlow } from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import { useId, useMemo } from 'react';
import { readOnlyFlow } from '../../core/controls/read-only-flow.ts';
import { type ArchivedDesignNode, FlowDesign } from './flow-design.tsx';
import { flowLinePath } from './flow-line.ts';
import type { FlowGraphConnection, FlowGraphDesign, FlowGraphLayout } from './layout-archived-flow-graph.ts';

type Props = {
  layout: FlowGraphLayout;
  connections: readonly FlowGraphConnection[];
  /** Of each design. */
  size: { width: number; height: number };
  selectedDesignId: string | null;
  onSelectDesign?: (design: FlowGraphDesign) => void;
  showImages: boolean;
  imageUnavailableLabel?: string;
};

type FlowLine = Edge<{ path: string }>;

/** Around the designs, so that lines which dip below them are not cut off. */
const margin = 16;
const viewport = { x: margin, y: margin, zoom: 1 };
const nodeTypes = { design: FlowDesign };
const edgeTypes = { line: FlowLineView };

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
  // A drawing may be smaller than the widget's credit, which stands on the canvas of the designs.
  proOptions: { hideAttribution: true },
} as const;

/** Draws the designs where they are laid out, with the lines between them. */
export function FlowDrawing(props: Props) {
  const { layout, onSelectDesign } = props;
  const id = useId().replaceAll(':', '');
  // Each drawing defines its own arrow head, as a shared one would vanish from all when its drawing is hidden.
  const arrowId = `flow-chart-arrow-${id}`;
  const nodes = useNodes(props);
  const edges = useEdges(props, arrowId);
  return (
    <div className="vostrel-flowchart-archive__view" style={{ inset: -margin }}>
      <ReactFlow
        id={id}
        className="vostrel-flowchart-archive__flow"
        width={layout.width + 2 * margin}
        height={layout.height + 2 * margin}
        nodes={nodes}
        edges={edges}
        nodeTypes={nodeTypes}
        edgeTypes={edgeTypes}
        // Also called when the design's own button is pressed by keyboard.
        onNodeClick={(_event, { data }) => onSelectDesign?.(data.design)}
        defaultViewport={viewport}
        {...readOnlyFlow}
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
  );
}

function useNodes(props: Props) {
  const { layout, size, selectedDesignId, showImages, imageUnavailableLabel = '' } = props;
  const canSelect = props.onSelectDesign !== undefined;
  return useMemo(
    () =>
      layout.designs.map(
        ({ x, y, ...design }): ArchivedDesignNode => ({
          ...size,
          id: design.id,
          type: 'design',
          position: { x, y },
          data: {
            design,
            isSelected: design.id === selectedDesignId,
            showImages,
            imageUnavailableLabel,
            canSelect,
          },
        }),
      ),
    [layout, size, selectedDesignId, showImages, imageUnavailableLabel, canSelect],
  );
}

function useEdges({ layout, size, connections }: Props, arrowId: string) {
  return useMemo(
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
}

function FlowLineView({ data, markerEnd }: EdgeProps<FlowLine>) {
  return <path className="vostrel-flowchart-archive__line" d={data?.path} markerEnd={markerEnd} />;
}
