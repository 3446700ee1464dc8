import type { IpcRenderer, IpcRendererEvent } from 'electron';
import {
  bridgeRequests,
  bridgeRequestsWithoutArgument,
} from '../shared/contracts/channels/bridge-requests.ts';
import type { EventMap } from '../shared/contracts/channels/channel-map.ts';
import type { DesktopBridge } from '../shared/contracts/channels/desktop-bridge.ts';
import { IpcChannels } from '../shared/contracts/channels/ipc-channels.ts';

type Ipc = Pick<IpcRenderer, 'invoke' | 'on' | 'removeListener'>;

const projectId = /^[A-Za-z0-9_-]{1,200}$/;

/** Builds the one object through which the main window's page reaches the main process. */
export function createDesktopBridge(ipc: Ipc, platform: string): DesktopBridge {
  const withoutArgument = new Set<string>(bridgeRequestsWithoutArgument);
  const requests = Object.entries(bridgeRequests).map(([method, channel]) => [
    method,
    withoutArgument.has(method)
      ? () => ipc.invoke(channel)
      : (argument: unknown) => ipc.invoke(channel, argument),
  ]);

  function subscribe<Event extends keyof EventMap>(
    event: Event,
    callback: (...values: EventMap[Event]) => void,
  ): () => void {
    const listener = (_event: IpcRendererEvent, ...values: unknown[]) =>
      callback(...(values as EventMap[Event]));
    ipc.on(event, listener);
    return () => void ipc.removeListener(event, listener);
  }

  return {
    ...Object.fromEntries(requests),
    platform,
    onSessionInvalidated: (callback) => subscribe(IpcChannels.AUTH_SESSION_INVALIDATED, () => callback()),
    onApiTextProgress: (callback) => subscribe(IpcChannels.AUTH_API_PROGRESS, callback),
    onNavigate: (callback) => subscribe(IpcChannels.APP_NAVIGATE, callback),
    onEmergencyStopEnded: (callback) => subscribe(IpcChannels.RUNNER_EMERGENCY_STOP_ENDED, callback),
    onDiscoveryAttention: (callback) =>
      subscribe(IpcChannels.DISCOVERY_ATTENTION, (value) => {
        if (typeof value === 'string' && projectId.test(value)) callback(value);
      }),
  } as DesktopBridge;
}
