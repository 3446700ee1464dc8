/*
 * Builds the window around one workspace, made from the server address and the user, and shares it
 * and the session with everything inside through two contexts. The hooks for keys and outer
 * navigation receive that same workspace, so they act on what the screens show. Once the window
 * stands, idle time is used to load screens ahead of their first visit.
 */
import { useEffect, useMemo } from 'react';
import type { DesktopSession } from '../../shared/contracts/channels/desktop-session.ts';
import { ProjectAgentConnector } from '../automation/devices/connection/project-agent-connector.tsx';
import { DeviceInstallProvider } from '../automation/devices/virtual/device-install-provider.tsx';
import type { PageSessionKeeper, SessionState } from '../core/session/page-session-keeper.ts';
import './desktop-frame.css';
import { HistoryBar } from './header/history-bar.tsx';
import { ProjectHeader } from './header/project-header.tsx';
import { preloadScreens } from './lazy-screen.tsx';
import { useOuterNavigation } from './place/use-outer-navigation.ts';
import { useWorkspaceOf, WorkspaceContext } from './place/use-workspace.ts';
import { useWorkspaceKeys } from './place/use-workspace-keys.ts';
import { ProjectRail } from './rail/project-rail.tsx';
import { RunDialogs } from './tools/run-dialogs.tsx';
import { ToolsDrawer } from './tools/tools-drawer.tsx';
import { SignedInContext } from './use-signed-in.ts';
import { DesktopWorkspace } from './workspace/desktop-workspace.tsx';

type Props = { session: DesktopSession; state: SessionState; keeper: PageSessionKeeper };

/** The window of whoever is signed in. */
export function DesktopFrame({ session, state, keeper }: Props) {
  const { serverUrl } = state;
  const { userId } = session;
  // Memoised so that the scope keeps its identity while server and user stay the same; a fresh
  // object on each render would look like a new scope to whatever compares by reference.
  const workspace = useWorkspaceOf(useMemo(() => ({ serverUrl, userId }), [serverUrl, userId]));
  useWorkspaceKeys(workspace);
  useOuterNavigation(workspace);

  // Waits for an idle moment, so that preloading doesn't compete with the first render. The
  // cleanup only stops a callback that hasn't started; a preload under way runs on.
  useEffect(() => {
    const idle = requestIdleCallback(preloadScreens);
    return () => cancelIdleCallback(idle);
  }, []);

  // The connector stands outside `DeviceInstallProvider`, so it can't read that context and gets
  // the scope as a prop.
  return (
    <SignedInContext value={{ session, state, keeper }}>
      <WorkspaceContext value={workspace}>
        <div className="vostrel-desktop-shell">
          <DeviceInstallProvider scope={workspace.scope}>
            <HistoryBar />
            <ProjectRail />
            <ProjectHeader />
            <DesktopWorkspace />
            <ToolsDrawer />
            <RunDialogs />
          </DeviceInstallProvider>
          <ProjectAgentConnector
            scope={workspace.scope}
            projectId={workspace.state.projectId}
            enabled={workspace.isOnline}
          />
        </div>
      </WorkspaceContext>
    </SignedInContext>
  );
}
