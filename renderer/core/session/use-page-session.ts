import { useEffect, useLayoutEffect, useState } from 'react';
import { getDesktopBridge } from '../transport/get-desktop-bridge.ts';
import { onSessionExpired } from '../transport/session-expired-event.ts';
import { initialSessionState, PageSessionKeeper } from './page-session-keeper.ts';

/** How soon a service that could not be reached is asked again who is signed in. */
const retryMs = 10_000;

/** Who is signed in, with the operations that change it; asks the main process anew whenever the user returns. */
export function usePageSession(onBoundary: () => void) {
  const [state, setState] = useState(initialSessionState);
  const [keeper] = useState(() => new PageSessionKeeper({ onChange: setState, onBoundary }));

  // Before the first paint, as the window waits for the answer.
  useLayoutEffect(() => {
    const restoreWhenVisible = () => {
      if (document.visibilityState === 'visible') void keeper.restoreDesktopSession();
    };
    const endBridgeEvent = getDesktopBridge().onSessionInvalidated(keeper.expireDesktopSession);
    const endPageEvent = onSessionExpired(keeper.expireDesktopSession);
    window.addEventListener('focus', restoreWhenVisible);
    // A session that could not be verified offline shows as signed out until the service can be asked again.
    window.addEventListener('online', restoreWhenVisible);
    document.addEventListener('visibilitychange', restoreWhenVisible);
    void keeper.restoreDesktopSession();
    return () => {
      endBridgeEvent();
      endPageEvent();
      window.removeEventListener('focus', restoreWhenVisible);
      window.removeEventListener('online', restoreWhenVisible);
      document.removeEventListener('visibilitychange', restoreWhenVisible);
    };
  }, [keeper]);

  const isUnreachable = state.feedback === 'serviceUnreachable';
  useEffect(() => {
    if (!isUnreachable) return;
    const retry = setInterval(() => void keeper.restoreDesktopSession(), retryMs);
    return () => clearInterval(retry);
  }, [isUnreachable, keeper]);

  return { state, keeper };
}
