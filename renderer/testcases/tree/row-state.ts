import type { CSSProperties } from 'react';
import type { RowActions } from './tree-actions.ts';

/** What each row is told besides its record. */
export type RowState = {
  level: number;
  position: number;
  siblings: number;
  /** Whether it is the one row that the Tab key reaches. */
  isCurrent: boolean;
  /** Whether its title is being edited. */
  isRenaming: boolean;
  isDragging: boolean;
  isDragOver: boolean;
  isSelectMode: boolean;
  actions: RowActions;
  /** Opens or closes the form of the row with this key. */
  setForm: (rowKey: string, isOpen: boolean) => void;
};

export const rowAttributes = ({ level, position, siblings, isDragging, isDragOver }: RowState) => ({
  'aria-level': level,
  'aria-posinset': position,
  'aria-setsize': siblings,
  'data-nested': level > 1 || undefined,
  'data-dragging': isDragging || undefined,
  'data-drag-over': isDragOver || undefined,
  style: { '--level': level } as CSSProperties,
});
