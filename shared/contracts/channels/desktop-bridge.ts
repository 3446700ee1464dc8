import type { bridgeRequests } from './bridge-requests.ts';
import type { ChannelMap, EventMap, HostPlatform, RequestChannel } from './channel-map.ts';

type BridgeMethod<Channel extends RequestChannel> = (
  ...argument: Parameters<ChannelMap[Channel]>
) => Promise<ReturnType<ChannelMap[Channel]>>;

type Subscription<Event extends keyof EventMap> = (
  callback: (...values: EventMap[Event]) => void,
) => () => void;

/** The one object through which the main window's page reaches the main process. */
export type DesktopBridge = {
  readonly [Method in keyof typeof bridgeRequests]: BridgeMethod<(typeof bridgeRequests)[Method]>;
} & {
  readonly platform: HostPlatform;
  readonly onSessionInvalidated: Subscription<'auth:session-invalidated'>;
  readonly onApiTextProgress: Subscription<'auth:api-progress'>;
  readonly onNavigate: Subscription<'app:navigate'>;
  /** The tray's emergency stop has ended. */
  readonly onEmergencyStopEnded: Subscription<'runner:emergency-stop-ended'>;
  readonly onDiscoveryAttention: Subscription<'discovery:attention'>;
};
