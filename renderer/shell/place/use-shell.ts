import { createContext, useContext } from 'react';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { saveLastProject } from './project-view.ts';
import { useLeaving } from './use-leaving.ts';
import { useProjectList } from './use-project-list.ts';
import { useReadAfterOutage } from './use-read-after-outage.ts';
import { useRememberedPlace } from './use-remembered-place.ts';
import { useRunRequests } from './use-run-requests.ts';
import { useShellHistory } from './use-shell-history.ts';
import { useShellNavigation } from './use-shell-navigation.ts';
import { useShellState } from './use-shell-state.ts';
import { useValidProject } from './use-valid-project.ts';

/** Where the signed-in user is, what they may do there, and every way to another place. */
export function useShellSetup() {
  const scope = useDesktopScope();
  const isOnline = useOnlineStatus();
  const [state, moves] = useShellState();
  const list = useProjectList(isOnline);
  const access = useProjectPermission(state.projectId);
  // What was typed into a project stays in sight when the project is gone, until the user leaves it.
  const isTyping = state.isFormDirty || state.isSettingsDirty || state.isTitleDirty;
  const isNavigationBlocked = !isOnline || state.isSaving || state.isInTransition;

  const leave = useLeaving(state, moves);
  const navigation = useShellNavigation({
    state,
    moves,
    list,
    leave,
    canWrite: access.canWrite,
    isNavigationBlocked,
  });
  const runs = useRunRequests({ projectId: state.projectId, moves, leave, navigation });
  const { loadTestCase } = navigation;
  const history = useShellHistory({ state, moves, list, leave, loadTestCase, isNavigationBlocked });

  useReadAfterOutage(list.error !== null);
  useRememberedPlace(state, list.isListed(state.projectId));
  useValidProject({
    projectId: state.projectId,
    list,
    access,
    isWatching: isOnline && !list.error && state.form?.kind !== 'registration' && !isTyping,
    onReplace: (projectId) => {
      saveLastProject(scope, projectId);
      // A user who has gone to the settings or a tool meanwhile stays there.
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

export type Shell = ReturnType<typeof useShellSetup>;

export const ShellContext = createContext<Shell | null>(null);

export function useShell(): Shell {
  const shell = useContext(ShellContext);
  if (!shell) throw new Error('useShell must be used within ShellContext.');
  return shell;
}
