import { Alert } from '@mantine/core';
import { useCallback, useEffect, useMemo } from 'react';
import { type LazyPart, useLazyPart } from '../core/controls/lazy-part.ts';
import { useUpdateChecks } from '../core/data/computer/use-update-status.ts';
import { forgetFailedWrites } from '../core/errors/failed-writes.ts';
import { useTranslation } from '../core/language/use-translation.ts';
import { DesktopScopeContext } from '../core/session/use-desktop-scope.ts';
import { usePageSession } from '../core/session/use-page-session.ts';
import { LoginGate } from './login-gate.tsx';
import { refetchOnFocus } from './refetch-on-focus.ts';
import { reportOpenWork } from './report-open-work.ts';
import type { SignedInWindow } from './signed-in-window.tsx';

/** The login gate shows within this time, unless a session has to be verified by the service. */
const untilGateShowsMs = 50;

/** Everything that the login gate doesn't need is loaded while the gate shows, and never holds it up. */
const signedInWindow: LazyPart<typeof SignedInWindow> = {
  load: async () => {
    await new Promise((resolve) => setTimeout(resolve, untilGateShowsMs));
    return (await import('./signed-in-window.tsx')).SignedInWindow;
  },
};

type Props = {
  /** Called when another user or server takes over, before anything of it is shown. */
  onSessionBoundary: () => void;
};

/** Shows the login gate while nobody is signed in, and the window frame to whoever is. */
export function DesktopApp({ onSessionBoundary }: Props) {
  const { t } = useTranslation();
  const { state, keeper } = usePageSession(
    useCallback(() => {
      onSessionBoundary();
      forgetFailedWrites();
    }, [onSessionBoundary]),
  );
  const { loaded: Window, failure } = useLazyPart(signedInWindow);
  useUpdateChecks();
  useEffect(refetchOnFocus, []);
  useEffect(reportOpenWork, []);
  const { session, serverUrl } = state;
  const userId = session?.userId;
  const scope = useMemo(() => (userId ? { serverUrl, userId } : null), [serverUrl, userId]);

  if (!session) return <LoginGate state={state} keeper={keeper} />;
  if (failure)
    return (
      <Alert role="alert" color="red">
        {t('api.error.default')}
      </Alert>
    );
  if (!Window) return <LoginGate state={{ ...state, isKnown: false }} keeper={keeper} />;
  return (
    <DesktopScopeContext value={scope}>
      <Window key={`${serverUrl} ${userId}`} session={session} state={state} keeper={keeper} />
    </DesktopScopeContext>
  );
}
