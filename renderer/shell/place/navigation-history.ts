import { nothingOpen } from '../../snapshots/snapshot-selection.ts';
import { type DesktopProjectView, normalizeProjectView } from './project-view.ts';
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

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The same place once the form, the details or the dialog that may be open there are closed. */
function closed(entry: NavigationEntry): NavigationEntry {
  const { view, projectId } = entry;
  const { tab, target, snapshotSelection } = view;
  if (tab === 'cases') return { ...entry, editCaseId: null, view: { ...view, caseId: '' } };
  if (tab === 'snapshots')
    return { ...entry, view: { ...view, snapshotSelection: { ...snapshotSelection, ...nothingOpen } } };
  const rest = target ? { target: normalizeProjectView(view, projectId).target } : { workspaceCaseId: null };
  return { ...entry, view: { ...view, ...rest } };
}

/** Whether a place was only on the way to the next one, so that nobody wants to come back to it. */
function isPassed(before: NavigationEntry, next: NavigationEntry): boolean {
  // The list only stood there until the editor had loaded.
  if (next.editCaseId !== null && isSame(before, closed(next))) return true;
  // A form that was left would open empty. Behind a tool it still stands as it was.
  const { target } = before.view;
  return target !== '' && target !== next.view.target && closed(before).view.target === '';
}

export function navigationHistoryReducer(
  history: NavigationHistory,
  action: NavigationHistoryAction,
): NavigationHistory {
  const { entries, index } = history;
  if (action.type === 'move') return entries[action.index] ? { entries, index: action.index } : history;
  const { entry } = action;
  if (isSame(entries[index], entry)) return history;
  // What was closed is forgotten: back and forward would open it again, and a dialog lets nobody go on from there.
  const isClosed = (before: NavigationEntry, at: number) =>
    isSame(closed(before), entry) || (before.editCaseId !== null && isSame(entries[at - 1], entry));
  const last = entries.findLastIndex(
    (before, at) => at <= index && !isClosed(before, at) && !isPassed(before, entry),
  );
  const current = entries[index];
  const behind = entries.slice(0, last + 1);
  if (!isSame(behind.at(-1), entry)) behind.push(entry);
  const kept = behind.slice(-maxEntries);
  // Who closes something goes nowhere else, so the way forward stays.
  const ahead = current && isClosed(current, index) ? entries.slice(index + 1) : [];
  return { entries: [...kept, ...ahead], index: kept.length - 1 };
}
