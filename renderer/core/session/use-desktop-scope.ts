import { createContext, use } from 'react';
import type { DesktopScope } from '../transport/desktop-scope.ts';

/**
 * The current user and server, for everything that shows while somebody is signed in. When either changes, all of
 * that is mounted anew.
 */
export const DesktopScopeContext = createContext<DesktopScope | null>(null);

/** Whose data the page shows. */
export function useDesktopScope(): DesktopScope {
  const scope = use(DesktopScopeContext);
  if (!scope) throw new Error('useDesktopScope must be used within DesktopScopeContext.');
  return scope;
}
