import { useMemo } from 'react';
import { isDialogOpen } from '../../core/controls/dialogs/is-dialog-open.ts';
import type { NavigationEntry } from './navigation-history.ts';
import type { Leave } from './use-leaving.ts';
import { type NavigationControls, useNavigationHistory } from './use-navigation-history.ts';
import type { ProjectList } from './use-project-list.ts';
import type { ShellNavigation } from './use-shell-navigation.ts';
import type { ShellMoves, ShellState } from './use-shell-state.ts';

type Options = {
  state: ShellState;
  moves: ShellMoves;
  list: ProjectList;
  leave: Leave;
  loadTestCase: ShellNavigation['loadTestCase'];
  isNavigationBlocked: boolean;
};

/** Back and forward over the places where the user has been, of all projects. */
export function useShellHistory(options: Options): NavigationControls {
  const { state, moves, list, leave, loadTestCase, isNavigationBlocked } = options;
  const { projectId, shellTab, view } = state;
  const editCaseId = state.form?.kind === 'case' ? (state.form.testCase?.id ?? null) : null;
  const entry = useMemo(
    () => ({ projectId, shellTab, view, editCaseId }),
    [projectId, shellTab, view, editCaseId],
  );

  function restoreNavigationEntry(target: NavigationEntry, commit: () => void): void {
    if (isNavigationBlocked || isDialogOpen()) return;
    // Only a tool or the settings were in front, so the project's forms are still there.
    if (JSON.stringify({ ...target, shellTab }) === JSON.stringify(entry)) {
      leave('settings', () => {
        commit();
        moves.report({ shellTab: target.shellTab });
      });
      return;
    }
    leave('history', async () => {
      const { editCaseId: testCaseId, ...place } = target;
      const testCase = testCaseId ? await loadTestCase(testCaseId, target.projectId) : undefined;
      if (testCase === null) return;
      // An editor whose test case is gone must not bar the way for good: the list below it opens.
      commit();
      list.preview(target.projectId);
      moves.move({ ...place, form: testCase ? { kind: 'case', testCase } : null });
    });
  }

  const isOpen = (place: NavigationEntry) => list.isListed(place.projectId);
  const history = useNavigationHistory(entry, isOpen, restoreNavigationEntry);
  return {
    ...history,
    canGoBack: history.canGoBack && !isNavigationBlocked,
    canGoForward: history.canGoForward && !isNavigationBlocked,
  };
}
