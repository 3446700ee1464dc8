/*
 * Hands each exploration request to one guard, together with the name of the operation it asks
 * for. Nothing is checked here: the request goes on just as the page sent it, so its checks belong
 * in the guard. The capabilities are answered without the guard, and previews have an entry of
 * their own there.
 */
import { localDiscoveryCapabilities } from '../../../shared/contracts/discovery/discovery-capabilities.ts';
import type { DiscoveryIpcGuard } from '../services/discovery-ipc-guard.ts';
import type { Handlers } from './handler.ts';

export function createDiscoveryHandlers({
  discoveryGuard,
}: {
  discoveryGuard: DiscoveryIpcGuard;
}): Handlers<'discovery'> {
  return {
    'discovery:get-capabilities': localDiscoveryCapabilities,
    'discovery:start': (request) => discoveryGuard.handle('start', request),
    'discovery:resume-waiting': (request) => discoveryGuard.handle('resumeWaiting', request),
    'discovery:resume-exploration': (request) => discoveryGuard.handle('resumeExploration', request),
    'discovery:resume-assets': (request) => discoveryGuard.handle('resumeAssets', request),
    'discovery:read': (request) => discoveryGuard.handle('read', request),
    'discovery:cancel': (request) => discoveryGuard.handle('cancel', request),
    'discovery:answer': (request) => discoveryGuard.handle('answer', request),
    'discovery:preview': (request) => discoveryGuard.handlePreview(request),
  };
}
