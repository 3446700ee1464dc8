import { createContext, useContext } from 'react';
import type { DesktopSession } from '../../../shared/contracts/channels/desktop-session.ts';
import type { PageSessionKeeper, SessionState } from './page-session-keeper.ts';

/** Who uses the window. */
export type SignedIn = { session: DesktopSession; state: SessionState; keeper: PageSessionKeeper };

export const SignedInContext = createContext<SignedIn | null>(null);

export function useSignedIn(): SignedIn {
  const signedIn = useContext(SignedInContext);
  if (!signedIn) throw new Error('useSignedIn must be used within SignedInContext.');
  return signedIn;
}
