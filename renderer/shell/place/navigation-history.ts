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

export function navigationHistoryReducer(
  history: NavigationHistory,
  action: NavigationHistoryAction,
): NavigationHistory {
  const { entries, index } = history;
  if (action.type === 'move') return entries[action.index] ? { entries, index: action.index } : history;
  const { entry } = action;
  if (isSame(entries[index], entry)) return history;
  // What was closed is forgotten: back and forward would open it again, and a dialog lets nobody go on from there.
  const last = entries.findLastIndex((before, at) => {
    const isClosed =
      isSame(closed(before), entry) || (before.editCaseId !== null && isSame(entries[at - 1], entry));
    // Nothing typed is left of a form once another screen has taken its place; tools only stand in front of it.
    const { target } = before.view;
    const isFormLeft = target !== '' && target !== entry.view.target && closed(before).view.target === '';
    // The list only stood there until the editor had loaded.
    const isReplaced = entry.editCaseId !== null && isSame(before, closed(entry));
    return at <= index && !isClosed && !isFormLeft && !isReplaced;
  });
  const isClosing = last < index;
  const behind = entries.slice(0, last + 1);
  if (!isSame(behind.at(-1), entry)) behind.push(entry);
  const kept = behind.slice(-maxEntries);
  // Who closes something goes nowhere else, so the way forward stays.
  return { entries: isClosing ? [...kept, ...entries.slice(index + 1)] : kept, index: kept.length - 1 };
}
