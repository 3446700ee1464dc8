/*
 * Stacks the main area from top to bottom: notices, the offline warning, the refresh banner, the
 * registration form and the tabs. The shell state and the session's feedback decide which of them
 * show. During a registration the tabs are hidden but not removed, so their state survives it.
 */
import { Alert } from '@mantine/core';
import { useRef } from 'react';
import { RefreshCoordinatorBanner } from '../../automation/scenarios/refresh/refresh-coordinator-banner.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useSignedIn } from '../../core/session/use-signed-in.ts';
import { screenOf } from '../place/screen-of.ts';
import { isToolTab } from '../place/shell-tab.ts';
import { useOpenedScreen } from '../place/use-opened-screen.ts';
import { useShell } from '../place/use-shell.ts';
import { SessionNotice } from '../session-notice.tsx';
import { StopNotice } from '../stop-notice.tsx';
import './desktop-workspace.css';
import { ProjectTabs } from './project-tabs.tsx';
import { RegistrationPanel } from './registration-panel.tsx';

/** The window's main area: the tabs of a project, the settings and the tools, or the registration of a project. */
export function DesktopWorkspace() {
  const { t } = useTranslation();
  const { isOnline, state, isRegistering } = useShell();
  const area = useRef<HTMLElement>(null);
  // Joins the shell tab and the screen, so a change of either gives a new string, even when the
  // project's own screen stays the same.
  useOpenedScreen(area, `${state.shellTab} ${screenOf(state)}`);
  const {
    state: { feedback },
    keeper,
  } = useSignedIn();
  // The banner is keyed by project, so it starts afresh for each one. The form stays mounted for
  // as long as `state.form` is a registration, also while `isRegistering` is false.
  return (
    <main ref={area} className="vostrel-desktop-workspace__root">
      <StopNotice className="vostrel-desktop-auth__feedback" />
      {feedback && (
        <SessionNotice
          className="vostrel-desktop-auth__feedback"
          feedback={feedback}
          onClose={keeper.dismissFeedback}
        />
      )}
      {!isOnline && !isToolTab(state.shellTab) && (
        <Alert role="alert" className="vostrel-desktop-workspace__offline" color="yellow">
          {t('desktopWorkspace.offline')}
        </Alert>
      )}
      {state.projectId && !isRegistering && (
        <RefreshCoordinatorBanner key={state.projectId} projectId={state.projectId} />
      )}
      {state.form?.kind === 'registration' && <RegistrationPanel />}
      <div className="vostrel-desktop-workspace__content" hidden={isRegistering}>
        <ProjectTabs />
      </div>
    </main>
  );
}
