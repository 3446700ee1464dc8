import { useEffect, useReducer } from 'react';
import { emptyHistory, type NavigationEntry, navigationHistoryReducer } from './navigation-history.ts';

export type NavigationControls = {
  canGoBack: boolean;
  canGoForward: boolean;
  back: () => void;
  forward: () => void;
};

/**
 * Records each new entry while `isOpen` allows it, and skips those that it no longer allows. A move hands the chosen
 * entry to `onMove`, which may ask, fetch or refuse. To go ahead it calls `commit` and shows the entry at once, so
 * that the entry isn't recorded again.
 */
export function useNavigationHistory(
  entry: NavigationEntry,
  isOpen: (entry: NavigationEntry) => boolean,
  onMove: (entry: NavigationEntry, commit: () => void) => void,
): NavigationControls {
  const [{ entries, index }, dispatch] = useReducer(navigationHistoryReducer, emptyHistory);

  const isRecorded = isOpen(entry);

  useEffect(() => {
    if (isRecorded) dispatch({ type: 'record', entry });
  }, [entry, isRecorded]);

  const moveTo = (position: number) => {
    const target = entries[position];
    if (target) onMove(target, () => dispatch({ type: 'move', index: position }));
  };

  const previous = entries.findLastIndex((candidate, position) => position < index && isOpen(candidate));
  const next = entries.findIndex((candidate, position) => position > index && isOpen(candidate));
  return {
    canGoBack: previous >= 0,
    canGoForward: next >= 0,
    back: () => moveTo(previous),
    forward: () => moveTo(next),
  };
}
