import { modals } from '@mantine/modals';
import { notifications } from '@mantine/notifications';
import { useCallback, useEffect, useMemo } from 'react';
import { type LazyPart, useLazyPart } from '../core/controls/lazy-part.ts';
import { ScreenBoundary } from '../core/controls/states/screen-boundary.tsx';
import { WorkspaceStateView } from '../core/controls/states/workspace-state-view.tsx';
import { useUpdateChecks } from '../core/data/computer/use-update-status.ts';
import { forgetFailedWrites } from '../core/errors/failed-writes.ts';
import { DesktopScopeContext } from '../core/session/use-desktop-scope.ts';
import { usePageSession } from '../core/session/use-page-session.ts';
import { LoginGate } from './login-gate.tsx';
import { refetchOnFocus } from './refetch-on-focus.ts';
import { reportOpenWork } from './report-open-work.ts';
import type { WindowFrame } from './window-frame.tsx';

/** Everything that the login gate doesn't need is loaded while the gate shows. */
const frame: LazyPart<typeof WindowFrame> = {
  load: async () => {
    const [{ connectScreens }, { WindowFrame }] = await Promise.all([
      import('./connect-screens.ts'),
      import('./window-frame.tsx'),
    ]);
    connectScreens();
    return WindowFrame;
  },
};

type Props = {
  /** Called when another user or server takes over, before anything of it is shown. */
  onSessionBoundary: () => void;
};

/** Shows the login gate while nobody is signed in, and the window frame to whoever is. */
export function DesktopApp({ onSessionBoundary }: Props) {
  const { state, keeper } = usePageSession(
    useCallback(() => {
      onSessionBoundary();
      modals.closeAll();
      forgetFailedWrites();
      notifications.clean();
    }, [onSessionBoundary]),
  );
  const { loaded: Frame, failure } = useLazyPart(frame);
  useUpdateChecks();
  useEffect(refetchOnFocus, []);
  useEffect(reportOpenWork, []);
  const { session, serverUrl } = state;
  const userId = session?.userId;
  const scope = useMemo(() => (userId ? { serverUrl, userId } : null), [serverUrl, userId]);

  if (!session) return <LoginGate state={state} keeper={keeper} />;
  if (failure) return <WorkspaceStateView error={failure} />;
  if (!Frame) return <LoginGate state={{ ...state, isKnown: false }} keeper={keeper} />;
  return (
    <DesktopScopeContext value={scope}>
      <ScreenBoundary key={`${serverUrl} ${userId}`}>
        <Frame session={session} state={state} keeper={keeper} />
      </ScreenBoundary>
    </DesktopScopeContext>
  );
}
