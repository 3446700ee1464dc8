import { createContext } from 'react';
import type { DesignCanvasProps, DesignEdge } from './design-canvas-props.ts';

/** What lines need of their canvas. */
export const EdgeActionsContext = createContext<
  Pick<DesignCanvasProps, 'onEdgeDelete' | 'onEdgeStyleChange'> & {
    readOnly: boolean;
    titles: ReadonlyMap<string, string>;
    edges: readonly DesignEdge[];
  }
>({ readOnly: true, titles: new Map(), edges: [] });
