import type { Connection, Edge, XYPosition } from '@xyflow/react';
import type { ConnectionStyle, DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { Design } from '../../core/data/designs/design-records.ts';

/** A line of the canvas; one that is `optimistic` waits for the service and can't be changed yet. */
export type DesignEdge = Edge<
  Pick<DesignConnection, 'lineType' | 'origin'> & { optimistic: boolean },
  'buttonEdge'
>;

/** What asked for a design's menu, where it is to open, and where the focus returns to. */
export type OpenDesignMenu = (design: Design, anchor: XYPosition, opener: HTMLElement) => void;

/** A canvas keeps nothing that the service knows: whatever the user does is handed to its host. */
export type DesignCanvasProps = {
  designs: readonly Design[];
  selectedDesignIds?: readonly string[];
  readOnly?: boolean;
  edges?: DesignEdge[];
  /** Where each design lies, by its id. */
  positions: ReadonlyMap<string, XYPosition>;
  /**
   * Names the choice of designs that is shown. What another choice lets through is brought into view, and who comes
   * back to the same one finds the view as they left it.
   */
  choice?: string;
  /** Whether newer designs may be about to come. */
  isReading?: boolean;
  contextMenuDesignId?: string | null;
  onDesignSelect?: (design: Design) => void;
  onConnect?: (connection: Connection) => void;
  onEdgeDelete?: (edge: DesignEdge) => void;
  onEdgeStyleChange?: (edge: DesignEdge, style: ConnectionStyle) => Promise<void> | void;
  onNodeSizeChange?: (designId: string, nodeSize: number) => void;
  onNodePositionChange?: (designId: string, position: XYPosition, start: XYPosition) => void;
  /** A rejection returns the title that was there before. */
  onDesignTitleChange?: (design: Design, title: string) => Promise<void> | void;
  onViewDetails?: (design: Design, options?: { uploadImage?: boolean }) => void;
  onOpenDesignMenu?: OpenDesignMenu;
  onCanvasMove?: () => void;
};
