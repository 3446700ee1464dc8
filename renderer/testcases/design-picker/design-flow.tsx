/*
 * Draws designs and the lines between them on a React Flow canvas. It keeps no state of its own:
 * nodes are derived from the designs, positions and selected ids that the caller passes. A click
 * on a node goes out through onDesignSelect, and the mark appears only when changed ids come back
 * and the nodes are built again. FlowDesign draws each node and gives it the handles where the
 * lines attach.
 */
import { IconCheck } from '@tabler/icons-react';
import {
  Background,
  Controls,
  type Edge,
  Handle,
  type Node,
  type NodeProps,
  Position,
  ReactFlow,
  type XYPosition,
} from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import { useMemo } from 'react';
import { stillFlow } from '../../core/controls/still-flow.ts';
import { CONNECTION_HANDLES } from '../../core/data/designs/design-connection-records.ts';
import { designNodeSize } from '../../core/data/designs/design-node.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './design-flow.css';
import { DesignThumbnail } from './design-thumbnail.tsx';

type Props = {
  designs: readonly Design[];
  edges: Edge[];
  positions: ReadonlyMap<string, XYPosition>;
  selectedDesignIds: readonly string[];
  onDesignSelect: (design: Design) => void;
};

/**
 * The choice travels in the data, apart from React Flow's own selected flag, so that it follows
 * the caller's ids alone.
 */
type DesignNode = Node<{ design: Design; isSelected: boolean }>;

/**
 * Must stay one object outside the component: with a new one on each render React Flow would warn
 * and mount the nodes anew.
 */
const nodeTypes = { design: FlowDesign };

/** The project's designs as they lie on their canvas, to look at and choose from. It fits its view once. */
export function DesignFlow({ designs, edges, positions, selectedDesignIds, onDesignSelect }: Props) {
  const { t } = useTranslation();
  // A changed choice builds all nodes again, as each carries its isSelected. Other renders reuse
  // the array, which spares React Flow the comparison.
  const nodes = useMemo(() => {
    const selected = new Set(selectedDesignIds);
    // A design that is missing from the positions lies at the origin rather than being left out.
    return designs.map(
      (design): DesignNode => ({
        id: design.id,
        type: 'design',
        position: positions.get(design.id) ?? { x: 0, y: 0 },
        data: { design, isSelected: selected.has(design.id) },
      }),
    );
  }, [designs, positions, selectedDesignIds]);

  // Replaces React Flow's English labels for the control buttons. The object stays the same until
  // the language function changes.
  const labels = useMemo(
    () => ({
      'controls.ariaLabel': t('caseScreens.canvas.controls'),
      'controls.zoomIn.ariaLabel': t('caseScreens.canvas.zoomIn'),
      'controls.zoomOut.ariaLabel': t('caseScreens.canvas.zoomOut'),
      'controls.fitView.ariaLabel': t('caseScreens.canvas.fit'),
    }),
    [t],
  );

  return (
    <ReactFlow
      className="vostrel-testcase-design-flow"
      nodes={nodes}
      edges={edges}
      nodeTypes={nodeTypes}
      // Also hears the design's own button, which the keyboard reaches.
      onNodeClick={(_event, { data }) => onDesignSelect(data.design)}
      fitView
      minZoom={0.2}
      maxZoom={2}
      zoomOnScroll={false}
      panOnScroll
      {...stillFlow}
      ariaLabelConfig={labels}
    >
      <Background />
      <Controls showInteractive={false} />
    </ReactFlow>
  );
}

/**
 * Looked up by the first letter of a handle's id, while a last letter s makes it a source and
 * anything else a target. Each id in CONNECTION_HANDLES has to begin with one of these four
 * letters, as the cast below doesn't check it.
 */
const sides = { t: Position.Top, b: Position.Bottom, l: Position.Left, r: Position.Right };

/**
 * The button has no handler, since its click bubbles up to the node and reaches onNodeClick there.
 * Handles are drawn for all ids, as React Flow attaches a line by looking for the handle that its
 * edge names.
 */
function FlowDesign({ data: { design, isSelected } }: NodeProps<DesignNode>) {
  return (
    <button
      type="button"
      className="vostrel-testcase-design-flow__design"
      style={{ width: designNodeSize(design).width }}
      aria-pressed={isSelected}
      title={design.title}
    >
      <span className="vostrel-testcase-design-flow__title">{design.title}</span>
      <DesignThumbnail imageUrl={design.imageUrl} />
      {isSelected && (
        <span className="vostrel-testcase-design-flow__mark">
          <IconCheck size={18} stroke={3} aria-hidden />
        </span>
      )}
      {CONNECTION_HANDLES.map((id) => (
        <Handle
          key={id}
          id={id}
          type={id.endsWith('s') ? 'source' : 'target'}
          position={sides[id.charAt(0) as keyof typeof sides]}
        />
      ))}
    </button>
  );
}
