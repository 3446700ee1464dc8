import { MarkerType } from '@xyflow/react';
import {
  type DesignConnection,
  isOptimisticConnectionId,
} from '../../core/data/designs/design-connection-records.ts';
import type { DesignEdge } from './design-canvas-props.ts';

/** Any colour can be chosen for a line; one as dark as the ground is drawn lighter. */
export const lineColor = (color: string) =>
  `oklch(from ${color} max(l, var(--design-line-lightness, 0)) c h)`;

/** Lines shrink with their designs, but never become thinner on screen than these pixels. */
export const lineWidth = (pixels: number) => `max(${2 * pixels}px, ${pixels}px / var(--design-zoom, 1))`;

/** Stored connections as the canvas draws them; those that a model proposed are moving lines. */
export const toDesignEdges = (connections: readonly DesignConnection[]): DesignEdge[] =>
  connections.map(({ id, sourceDesignId, targetDesignId, color, lineType, origin, ...handles }) => ({
    id,
    source: sourceDesignId,
    target: targetDesignId,
    sourceHandle: handles.sourceHandle,
    targetHandle: handles.targetHandle,
    type: 'buttonEdge',
    // The line within names itself by its designs' titles; the frame around it would be read out with their ids.
    ariaRole: 'none',
    ariaLabel: ' ',
    domAttributes: { 'aria-roledescription': undefined },
    animated: origin === 'AI',
    style: { stroke: color },
    markerEnd: {
      type: MarkerType.ArrowClosed,
      color: lineColor(color),
      markerUnits: 'userSpaceOnUse',
      width: 40,
      height: 40,
    },
    data: { lineType, origin, optimistic: isOptimisticConnectionId(id) },
  }));
