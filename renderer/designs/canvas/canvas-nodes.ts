import { type Node, Position, type XYPosition } from '@xyflow/react';
import { CONNECTION_HANDLES } from '../../core/data/designs/design-connection-records.ts';
import { designNodeSize, shallowEqualRecord } from '../../core/data/designs/design-node-size.ts';
import type { Design } from '../../core/data/designs/design-records.ts';
import type { DesignCanvasProps } from './design-canvas-props.ts';
import { imageAspect } from './image-aspects.ts';

type DesignNodeData = Pick<
  DesignCanvasProps,
  'onNodeSizeChange' | 'onDesignTitleChange' | 'onViewDetails' | 'onOpenDesignMenu'
> & { design: Design; readOnly: boolean; isContextMenuOpen: boolean };

export type DesignFlowNode = Node<DesignNodeData, 'designNode'>;

const sides = {
  t: { position: Position.Top, x: 0.5, y: 0 },
  b: { position: Position.Bottom, x: 0.5, y: 1 },
  l: { position: Position.Left, x: 0, y: 0.5 },
  r: { position: Position.Right, x: 1, y: 0.5 },
};

/** Guesses the size and handles of a design that isn't drawn yet, so that lines can lead to it. */
function guessMeasures(design: Design): Pick<DesignFlowNode, 'initialWidth' | 'initialHeight' | 'handles'> {
  const { width } = designNodeSize(design);
  const height = width / imageAspect(design.imageUrl);
  return {
    initialWidth: width,
    initialHeight: height,
    handles: CONNECTION_HANDLES.map((id) => {
      const { position, x, y } = sides[id.charAt(0) as keyof typeof sides];
      return { id, type: id.endsWith('s') ? 'source' : 'target', position, x: x * width, y: y * height };
    }),
  };
}

/** Drops the guessed handles once the design was drawn, as the real ones are known then. */
export const withoutGuesses = (node: DesignFlowNode): DesignFlowNode =>
  node.handles && node.measured ? { ...node, handles: undefined } : node;

type Content = {
  designs: readonly Design[];
  selectedDesignIds: readonly string[];
  positions: ReadonlyMap<string, XYPosition>;
  contextMenuDesignId: string | null;
  callbacks: Omit<DesignNodeData, 'design' | 'isContextMenuOpen'>;
};

/** The nodes of these designs; an unchanged node stays the same object, so that it isn't drawn again. */
export function buildNodes(
  previous: DesignFlowNode[],
  { designs, selectedDesignIds, positions, contextMenuDesignId, callbacks }: Content,
  draggedId: string | null,
): DesignFlowNode[] {
  const existing = new Map(previous.map((node) => [node.id, node]));
  const selected = new Set(selectedDesignIds);

  const nodes = designs.map((design): DesignFlowNode => {
    const { id } = design;
    const node = existing.get(id);
    const isContextMenuOpen = id === contextMenuDesignId;
    const fresh = { ...callbacks, design, isContextMenuOpen };
    const data = node && shallowEqualRecord(node.data, fresh) ? node.data : fresh;
    const saved = id === draggedId ? undefined : positions.get(id);
    const position = saved ?? node?.position ?? { x: 0, y: 0 };
    const isSame =
      node?.data === data &&
      node.selected === selected.has(id) &&
      node.position.x === position.x &&
      node.position.y === position.y;
    if (isSame) return node;
    return {
      ...(node ?? guessMeasures(design)),
      id,
      type: 'designNode',
      deletable: false,
      position,
      data,
      selected: selected.has(id),
      zIndex: isContextMenuOpen ? 2000 : 0,
    };
  });
  const isUnchanged = nodes.length === previous.length && nodes.every((node, at) => node === previous[at]);
  return isUnchanged ? previous : nodes;
}
