import { useEffect } from 'react';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { saveLastProject, saveProjectView } from './project-view.ts';
import type { ShellState } from './use-shell-state.ts';

/** Keeps the current project and its view for the next start. */
export function useRememberedPlace(state: ShellState, isListed: boolean): void {
  const scope = useDesktopScope();
  const { projectId, view, form, shellTab } = state;
  const isAtView = isListed && form === null && shellTab !== 'settings';

  useEffect(() => {
    if (isListed) saveLastProject(scope, projectId);
  }, [scope, projectId, isListed]);

  useEffect(() => {
    if (isAtView) saveProjectView(scope, projectId, view);
  }, [scope, projectId, view, isAtView]);
}
