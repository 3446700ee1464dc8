import { type NodeChange, NodeChangeset, type OnNodesChange, type XYPosition } from '@xyflow/react';
import { type KeyboardEvent, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { buildNodes, type DesignFlowNode, withoutGuesses } from './canvas-nodes.ts';
import type { DesignCanvasProps } from './design-canvas-props.ts';

const noIds: string[] = [];

/** Keeps where designs are while they are dragged; all else follows the props. */
export function useNodes(props: DesignCanvasProps) {
  const { designs, selectedDesignIds = noIds, positions, contextMenuDesignId = null } = props;
  const { readOnly = false, onNodeSizeChange, onDesignTitleChange, onViewDetails, onOpenDesignMenu } = props;
  const drag = useRef<{ id: string; start: XYPosition } | null>(null);
  const isMovedByKey = useRef(false);
  const content = useMemo(
    () => ({
      designs,
      selectedDesignIds,
      positions,
      contextMenuDesignId,
      callbacks: { readOnly, onNodeSizeChange, onDesignTitleChange, onViewDetails, onOpenDesignMenu },
    }),
    [
      designs,
      selectedDesignIds,
      positions,
      contextMenuDesignId,
      readOnly,
      onNodeSizeChange,
      onDesignTitleChange,
      onViewDetails,
      onOpenDesignMenu,
    ],
  );
  const [nodes, setNodes] = useState(() => buildNodes([], content, null));
  useLayoutEffect(() => setNodes((shown) => buildNodes(shown, content, drag.current?.id ?? null)), [content]);

  const onNodesChange: OnNodesChange<DesignFlowNode> = useCallback((changes) => {
    const draggedId = drag.current?.id;
    const isOurs = (change: NodeChange<DesignFlowNode>) =>
      change.type === 'position' ? !draggedId || change.id === draggedId : change.type === 'dimensions';
    const ours = new NodeChangeset<DesignFlowNode>(changes.toArray().filter(isOurs));
    if (!ours.isEmpty()) setNodes((shown) => ours.applyTo(shown).map(withoutGuesses));
  }, []);

  const startMove = ({ id, position }: DesignFlowNode) => {
    drag.current = { id, start: { ...position } };
  };
  const endMove = ({ id, position }: DesignFlowNode) => {
    const ended = drag.current;
    if (ended) props.onNodePositionChange?.(id, { ...position }, ended.start);
    // The widget's last changes of this drag are still to come.
    requestAnimationFrame(() => {
      if (drag.current === ended) drag.current = null;
    });
  };
  const endMoveByKey = () => {
    const moved = isMovedByKey.current && nodes.find(({ id }) => id === drag.current?.id);
    isMovedByKey.current = false;
    if (moved) endMove(moved);
  };

  return {
    nodes,
    onNodesChange,
    onNodeDragStart: (_event: unknown, node: DesignFlowNode) => startMove(node),
    onNodeDragStop: (_event: unknown, node: DesignFlowNode) => endMove(node),
    /** Arrow keys move the focused design; its new place is reported once the key is released. */
    onKeyDown: (event: KeyboardEvent) => {
      const [x, y] = arrowSteps[event.key] ?? [];
      const node = nodes.find(({ id }) => id === focusedDesign(event));
      if (readOnly || !node || x === undefined || y === undefined) return;
      event.preventDefault();
      if (!isMovedByKey.current || drag.current?.id !== node.id) startMove(node);
      isMovedByKey.current = true;
      const step = event.shiftKey ? 80 : 16;
      const position = { x: node.position.x + x * step, y: node.position.y + y * step };
      setNodes((shown) => shown.map((one) => (one.id === node.id ? { ...one, position } : one)));
    },
    onKeyUp: ({ key }: KeyboardEvent) => key in arrowSteps && endMoveByKey(),
    /** The focus may leave before the key is released, which then is nobody's. */
    onBlur: endMoveByKey,
  };
}

const arrowSteps: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** None while the design's size control has the focus, which uses the arrow keys itself. */
const focusedDesign = ({ target }: KeyboardEvent) =>
  target instanceof HTMLElement && target.matches('.vostrel-design-node__frame')
    ? target.closest<HTMLElement>('.react-flow__node')?.dataset.id
    : undefined;
