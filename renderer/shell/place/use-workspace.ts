import { createContext, useContext } from 'react';
import type { DesktopScope } from '../../core/transport/desktop-scope.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { saveLastProject } from './project-view.ts';
import { useLeaving } from './use-leaving.ts';
import { useProjectAccess } from './use-project-access.ts';
import { useProjectList } from './use-project-list.ts';
import { useRecovery } from './use-recovery.ts';
import { useRememberedPlace } from './use-remembered-place.ts';
import { useRunRequests } from './use-run-requests.ts';
import { useValidProject } from './use-valid-project.ts';
import { useWorkspaceHistory } from './use-workspace-history.ts';
import { useWorkspaceNavigation } from './use-workspace-navigation.ts';
import { useWorkspaceState } from './use-workspace-state.ts';

/** Where the signed-in user is, what they may do there, and every way to another place. */
export function useWorkspaceOf(scope: DesktopScope) {
  const isOnline = useOnlineStatus();
  const [state, moves] = useWorkspaceState(scope);
  const list = useProjectList(scope, isOnline);
  const access = useProjectAccess(scope, state.projectId, isOnline);
  const isNavigationBlocked = !isOnline || state.isSaving || state.isInTransition;

  const leave = useLeaving(state, moves);
  const navigation = useWorkspaceNavigation({
    scope,
    state,
    moves,
    list,
    leave,
    canWrite: access.canWrite,
    isNavigationBlocked,
  });
  const runs = useRunRequests({ projectId: state.projectId, moves, leave, navigation });
  const { loadTestCase } = navigation;
  const history = useWorkspaceHistory({ state, moves, list, leave, loadTestCase, isNavigationBlocked });

  useRecovery(list.error !== null);
  useRememberedPlace(scope, state, list.isListed(state.projectId));
  useValidProject({
    projectId: state.projectId,
    list,
    access,
    isWatching: isOnline && !list.error && state.form?.kind !== 'registration',
    onReplace: (projectId) => {
      saveLastProject(scope, projectId);
      // Whoever has gone to the settings or a tool meanwhile stays there.
      navigation.chooseProject(projectId, state.shellTab);
    },
  });

  return {
    scope,
    isOnline,
    state,
    moves,
    list,
    access,
    isNavigationBlocked,
    /** The registration is on screen, not only open behind a tool or the settings. */
    isRegistering: state.form?.kind === 'registration' && state.shellTab === 'workspace',
    history,
    leave,
    runs,
    ...navigation,
  };
}

export type Workspace = ReturnType<typeof useWorkspaceOf>;

export const WorkspaceContext = createContext<Workspace | null>(null);

export function useWorkspace(): Workspace {
  const workspace = useContext(WorkspaceContext);
  if (!workspace) throw new Error('useWorkspace must be used within WorkspaceContext.');
  return workspace;
}
