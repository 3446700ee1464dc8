import { useEffect, useReducer } from 'react';
import { emptyHistory, type NavigationEntry, navigationHistoryReducer } from './navigation-history.ts';

export type NavigationControls = {
  canGoBack: boolean;
  canGoForward: boolean;
  back: () => void;
  forward: () => void;
};

/**
 * Records each distinct entry while `enabled`. A move hands the chosen entry to `onMove`, which may ask, fetch or
 * refuse; when it goes ahead it calls `commit` and shows the entry at once, so that it is not recorded again.
 */
export function useNavigationHistory(
  entry: NavigationEntry,
  enabled: boolean,
  onMove: (entry: NavigationEntry, commit: () => void) => void,
): NavigationControls {
  const [{ entries, index }, dispatch] = useReducer(navigationHistoryReducer, emptyHistory);

  useEffect(() => {
    if (enabled) dispatch({ type: 'record', entry });
  }, [entry, enabled]);

  const moveTo = (position: number) => {
    const target = entries[position];
    if (target) onMove(target, () => dispatch({ type: 'move', index: position }));
  };

  return {
    canGoBack: index > 0,
    canGoForward: index < entries.length - 1,
    back: () => moveTo(index - 1),
    forward: () => moveTo(index + 1),
  };
}
