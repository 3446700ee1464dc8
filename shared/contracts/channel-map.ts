import type { ApiProxyReply, ApiProxyRequest, ImageUploadReply, ImageUploadRequest } from './api-proxy.ts';
import type { bridgeRequests } from './bridge-requests.ts';
import type { DesktopSession } from './desktop-session.ts';

/** Each request channel with what the page sends and what the main process answers. */
export type ChannelMap = {
  'app:get-version': () => string;
  'app:get-platform': () => DesktopBridge['platform'];
  'app:ping': () => { message: string; timestamp: number };
  'app:quit': () => void;
  'app:download-update': () => unknown;
  'app:install-update': () => boolean;
  'app:check-update': () => unknown;
  'app:get-update-status': () => unknown;
  'app:clean-local-data': () => unknown;
  'auth:cancel-api': (requestId: string) => void;
  'auth:upload-file': (upload: ImageUploadRequest) => ImageUploadReply;
  'auth:request-api': (request: ApiProxyRequest) => ApiProxyReply;
  'auth:cancel-login': () => void;
  'auth:start-login': () => DesktopSession;
  'auth:logout': () => void;
  'auth:get-session': () => DesktopSession | null;
  'auth:get-server-url': () => string;
  'auth:set-server-url': (origin: string) => void;
  'agent:ensure-project': (request: unknown) => unknown;
  'agent:get-state': () => unknown;
  'agent:register': (request: unknown) => unknown;
  'agent:rotate': () => unknown;
  'agent:disconnect': () => unknown;
  'worker:start': (request: unknown) => unknown;
  'worker:stop': () => unknown;
  'worker:get-state': () => unknown;
  'worker:get-outbox-summary': (request: unknown) => unknown;
  'inspector:open': (request: unknown) => unknown;
  'inspector:validate-target': (request: unknown) => unknown;
  'inspector:save': (request: unknown) => unknown;
  'inspector:register-mapping': (request: unknown) => unknown;
  'inspector:close': (request: unknown) => unknown;
  'inspector:capture-screen': (request: unknown) => unknown;
  'design-capture:start': (request: unknown) => unknown;
  'design-capture:frame': (request: unknown) => unknown;
  'design-capture:snapshot': (request: unknown) => unknown;
  'design-capture:stop': (request: unknown) => unknown;
  'discovery:get-capabilities': () => unknown;
  'discovery:start': (request: unknown) => unknown;
  'discovery:resume-waiting': (request: unknown) => unknown;
  'discovery:resume-exploration': (request: unknown) => unknown;
  'discovery:resume-assets': (request: unknown) => unknown;
  'discovery:read': (request: unknown) => unknown;
  'discovery:preview': (request: unknown) => unknown;
  'discovery:cancel': (request: unknown) => unknown;
  'discovery:answer': (request: unknown) => unknown;
  'devices:open-store': (request: unknown) => unknown;
  'devices:session-states': () => unknown;
  'runner:get-devices': () => unknown;
  'runner:android-automation-helpers': (request: unknown) => unknown;
  'runner:android-helpers-cleanup': (request: unknown) => unknown;
  'runner:cancel-run': () => unknown;
  'runner:get-diagnostics': (request: unknown) => unknown;
  'runner:emergency-stop': () => unknown;
  'virtual-devices:setup': (request: unknown) => unknown;
  'virtual-devices:list': () => unknown;
  'virtual-devices:start': (request: unknown) => unknown;
  'appium:prepare': (request: unknown) => unknown;
  'automation:request-consent': (request: unknown) => unknown;
  'ios-signing:get': (request: unknown) => unknown;
  'ios-signing:save': (request: unknown) => unknown;
  'ios-signing:delete': (request: unknown) => unknown;
  'mobile-secrets:register': (request: unknown) => unknown;
  'mobile-secrets:list': (request: unknown) => unknown;
  'mobile-secrets:delete': (request: unknown) => unknown;
  'web-credential:register': (request: unknown) => unknown;
  'web-credential:list': (request: unknown) => unknown;
  'web-credential:delete': (request: unknown) => unknown;
  'web-local-approvals:list': (request: unknown) => unknown;
  'web-local-approvals:revoke': (request: unknown) => unknown;
  'web-run:start': (request: unknown) => unknown;
  'web-run:stop': () => unknown;
  'web-run:state': () => unknown;
  'web-run:recover': () => unknown;
  'web-run:project': (request: unknown) => unknown;
};

export type RequestChannel = keyof ChannelMap;

/** Each event that the main process sends to the main window's page, with its values. */
export type EventMap = {
  'auth:session-invalidated': [];
  'auth:api-progress': [requestId: string, text: string];
  'app:navigate': [direction: 'back' | 'forward'];
  'discovery:attention': [projectId: string];
};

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
  readonly platform: 'darwin' | 'win32' | 'linux';
  readonly onSessionInvalidated: Subscription<'auth:session-invalidated'>;
  readonly onApiTextProgress: Subscription<'auth:api-progress'>;
  readonly onNavigate: Subscription<'app:navigate'>;
  readonly onDiscoveryAttention: Subscription<'discovery:attention'>;
};
