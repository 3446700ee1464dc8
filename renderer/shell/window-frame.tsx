/*
 * Draws the whole window for a signed-in user and sets up what its parts share. One shell object
 * is created here, handed to the hooks that need it, and published through ShellContext, while the
 * session, its state and its keeper go out through SignedInContext. The bars, the workspace, the
 * drawer and the dialogs therefore take no props and must stay inside both providers.
 */
import { useEffect } from 'react';
import type { DesktopSession } from '../../shared/contracts/channels/desktop-session.ts';
import { ProjectAgentConnector } from '../automation/devices/connection/project-agent-connector.tsx';
import { DeviceInstallProvider } from '../automation/devices/virtual/device-install-provider.tsx';
import { useDeviceChanges } from '../core/data/computer/use-devices.ts';
import { useUnsentTexts } from '../core/data/writes/use-unsent-texts.ts';
import type { PageSessionKeeper, SessionState } from '../core/session/page-session-keeper.ts';
import './window-frame.css';
import { preloadScreens } from '../core/controls/lazy-screen.tsx';
import { SignedInContext } from '../core/session/use-signed-in.ts';
import { DesktopWorkspace } from './content/desktop-workspace.tsx';
import { HistoryBar } from './header/history-bar.tsx';
import { ProjectHeader } from './header/project-header.tsx';
import { useOuterNavigation } from './place/use-outer-navigation.ts';
import { ShellContext, useShellSetup } from './place/use-shell.ts';
import { useShellKeys } from './place/use-shell-keys.ts';
import { ProjectRail } from './rail/project-rail.tsx';
import { RunDialogs } from './tools/run-dialogs.tsx';
import { ToolsDrawer } from './tools/tools-drawer.tsx';

type Props = { session: DesktopSession; state: SessionState; keeper: PageSessionKeeper };

/** The window of whoever is signed in. */
export function WindowFrame({ session, state, keeper }: Props) {
  // Has to come first, since the next two hooks take this same object, and so does ShellContext
  // below.
  const shell = useShellSetup();
  useShellKeys(shell);
  useOuterNavigation(shell);
  useDeviceChanges();
  useUnsentTexts();

  useEffect(() => {
    // Waits until the browser is idle, so that preloading doesn't compete with the first drawing
    // of the window. The cleanup cancels a callback that is still waiting when the window goes
    // away.
    const idle = requestIdleCallback(preloadScreens);
    return () => cancelIdleCallback(idle);
  }, []);

  return (
    <SignedInContext value={{ session, state, keeper }}>
      <ShellContext value={shell}>
        <div className="vostrel-desktop-shell">
          <DeviceInstallProvider>
            <HistoryBar />
            <ProjectRail />
            <ProjectHeader />
            <DesktopWorkspace />
            <ToolsDrawer />
            <RunDialogs />
          </DeviceInstallProvider>
          <ProjectAgentConnector projectId={shell.state.projectId} />
        </div>
      </ShellContext>
    </SignedInContext>
  );
}
