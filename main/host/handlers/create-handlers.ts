/*
 * Joins the handlers of every domain into one map from channel to handler, the shape that
 * `handleTrusted` registers. Each part is given the same options object and takes from it what it
 * needs.
 */
import { createAgentHandlers } from './agent-handlers.ts';
import { createAppHandlers } from './app-handlers.ts';
import { createAuthHandlers } from './auth-handlers.ts';
import { createDeviceHandlers } from './device-handlers.ts';
import { createDiscoveryHandlers } from './discovery-handlers.ts';
import type { Handlers } from './handler.ts';
import { createInspectorHandlers } from './inspector-handlers.ts';
import { createVaultHandlers } from './vault-handlers.ts';
import { createVirtualDeviceHandlers } from './virtual-device-handlers.ts';
import { createWebRunHandlers } from './web-run-handlers.ts';

/**
 * Built from the parameters of the parts, so an option added to one of them is asked of the caller
 * without a change here. Where two parts name the same option, its value has to satisfy both.
 */
type HandlerOptions = Parameters<typeof createAgentHandlers>[0] &
  Parameters<typeof createAppHandlers>[0] &
  Parameters<typeof createAuthHandlers>[0] &
  Parameters<typeof createDeviceHandlers>[0] &
  Parameters<typeof createDiscoveryHandlers>[0] &
  Parameters<typeof createInspectorHandlers>[0] &
  Parameters<typeof createVaultHandlers>[0] &
  Parameters<typeof createVirtualDeviceHandlers>[0] &
  Parameters<typeof createWebRunHandlers>[0];

/** Every request of the main window's page has its handler here, or this does not compile. */
export function createHandlers(options: HandlerOptions): Handlers<string> {
  // If two parts answered the same channel, the later one would win without a compile error, so a
  // domain belongs to one part only.
  return {
    ...createAppHandlers(options),
    ...createAuthHandlers(options),
    ...createAgentHandlers(options),
    ...createDeviceHandlers(options),
    ...createVirtualDeviceHandlers(options),
    ...createInspectorHandlers(options),
    ...createDiscoveryHandlers(options),
    ...createVaultHandlers(options),
    ...createWebRunHandlers(options),
  };
}
