/*
 * Draws one design as a node of React Flow, from nothing but the data of that node. It handles no
 * click itself: FlowDrawing listens on the node, which a click on the button bubbles up to.
 */
import { Handle, type Node, type NodeProps, Position } from '@xyflow/react';
import { FallbackImage } from '../../core/controls/images/fallback-image.tsx';
import { writtenLanguage } from '../../core/language/written-language.ts';
import type { FlowGraphDesign } from './layout-archived-flow-graph.ts';

export type ArchivedDesignNode = Node<{
  design: FlowGraphDesign;
  isSelected: boolean;
  showImages: boolean;
  imageUnavailableLabel: string;
  canSelect: boolean;
}>;

export function FlowDesign({ data }: NodeProps<ArchivedDesignNode>) {
  const { design, isSelected, showImages, imageUnavailableLabel, canSelect } = data;
  // Without a handler to call, the design is a plain div, so it takes no focus and has no pressed
  // state.
  const Box = canSelect ? 'button' : 'div';
  // React Flow attaches lines to the handles, so they are needed though nobody connects anything
  // here.
  return (
    <>
      <Box
        {...(canSelect && { type: 'button', 'aria-pressed': isSelected })}
        className="vostrel-flowchart-archive__design archived-flow-graph-design-node"
        data-selected={isSelected || undefined}
        title={design.title}
      >
        {showImages && (
          <span className="vostrel-flowchart-archive__image">
            <FallbackImage src={design.imageUrl} alt={design.title} fallback={imageUnavailableLabel} />
          </span>
        )}
        <span className="vostrel-flowchart-archive__title" lang={writtenLanguage(design.title)}>
          {design.title}
        </span>
      </Box>
      <Handle type="target" position={Position.Left} />
      <Handle type="source" position={Position.Right} />
    </>
  );
}
