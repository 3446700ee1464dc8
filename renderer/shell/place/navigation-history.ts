import type { DesktopProjectView } from './project-view.ts';
import type { DesktopShellTab } from './shell-tab.ts';

/** One state of the window that the user can come back to. Two entries are the same when their JSON text is. */
export type NavigationEntry = {
  projectId: string;
  shellTab: DesktopShellTab;
  view: DesktopProjectView;
  /** The test case open in the editor. */
  editCaseId: string | null;
};

export type NavigationHistory = {
  entries: NavigationEntry[];
  /** The current entry; -1 while there is none. */
  index: number;
};

export type NavigationHistoryAction =
  { type: 'record'; entry: NavigationEntry } | { type: 'move'; index: number };

export const emptyHistory: NavigationHistory = { entries: [], index: -1 };
const maxEntries = 100;

export function navigationHistoryReducer(
  history: NavigationHistory,
  action: NavigationHistoryAction,
): NavigationHistory {
  const { entries, index } = history;
  if (action.type === 'move') return entries[action.index] ? { entries, index: action.index } : history;
  if (JSON.stringify(entries[index]) === JSON.stringify(action.entry)) return history;
  const kept = [...entries.slice(0, index + 1), action.entry].slice(-maxEntries);
  return { entries: kept, index: kept.length - 1 };
}
