import type { DiscoveryRunRef } from '../../../shared/contracts/discovery/discovery-requests.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { createDiscoveryRunControl, type DiscoveryRunControl } from './discovery-run-control.ts';
import { createDiscoveryStart, type DiscoveryStart } from './start-client.ts';

/** Speaks to the service in the signed-in user's name, until the handle is disposed of or the login ends. */
export type DiscoveryUserAccess = {
  createDiscoveryUserControl(run: DiscoveryRunRef, signal: AbortSignal): DiscoveryRunControl;
  createDiscoveryUserStart(projectId: string, signal: AbortSignal): DiscoveryStart;
};

export function bindDiscoveryUserAccess(
  auth: Pick<DesktopAuth, 'createDiscoveryUserControl' | 'createDiscoveryUserStart'>,
): DiscoveryUserAccess {
  return {
    createDiscoveryUserControl: (run, signal) =>
      auth.createDiscoveryUserControl(run, signal, createDiscoveryRunControl),
    createDiscoveryUserStart: (projectId, signal) =>
      auth.createDiscoveryUserStart(projectId, signal, createDiscoveryStart),
  };
}
