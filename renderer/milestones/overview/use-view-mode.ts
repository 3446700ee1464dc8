/*
 * Holds the choice between list and board in state and writes each new choice to storage.
 */
import { useState } from 'react';
import { readStored, writeStored } from '../../core/session/page-storage.ts';

export const viewModes = ['list', 'kanban'] as const;
type ViewMode = (typeof viewModes)[number];

const key = 'vostrel-milestones-view-mode';

/** How milestones are shown, kept for the next visit. */
export function useViewMode() {
  // Anything stored but "kanban", or nothing at all, gives the list. Being a function, this reads
  // storage for the first state only.
  const [mode, setMode] = useState<ViewMode>(() => (readStored(key) === 'kanban' ? 'kanban' : 'list'));
  const choose = (next: ViewMode) => {
    writeStored(key, next);
    setMode(next);
  };
  return [mode, choose] as const;
}
