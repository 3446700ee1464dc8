import type {
  HelperCleanupRequest,
  HelperCleanupResult,
  HelperInventoryReply,
  HelperInventoryRequest,
} from '../devices/android-helpers.ts';
import type { AppiumPrepareReply, AppiumPrepareRequest } from '../devices/appium-setup.ts';
import type { AutomationConsentRequest } from '../devices/automation-consent.ts';
import type {
  DesignCaptureFrameReply,
  DesignCaptureFrameRequest,
  DesignCaptureSessionRef,
  DesignCaptureSnapshotReply,
  DesignCaptureSnapshotRequest,
  DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../devices/design-capture.ts';
import type { DeviceInfo } from '../devices/device-info.ts';
import type { DeviceSessionState } from '../devices/device-session-state.ts';
import type {
  InspectorMappingRequest,
  InspectorOpenRequest,
  InspectorSaveRequest,
  InspectorTargetRef,
  ValidatedTarget,
} from '../devices/inspector.ts';
import type { IosSigningReply, IosSigningSaveRequest, IosSigningScope } from '../devices/ios-signing.ts';
import type { DiagnosticsReply } from '../devices/runner-diagnostics.ts';
import type { ScreenCapture } from '../devices/screen-capture.ts';
import type { VirtualDeviceSetupRequest, VirtualDeviceSetupState } from '../devices/virtual-device-setup.ts';
import type {
  AppStoreRequest,
  VirtualDeviceList,
  VirtualDeviceStartReply,
  VirtualDeviceStartRequest,
} from '../devices/virtual-devices.ts';
import type { DiscoveryCapabilities } from '../discovery/discovery-capabilities.ts';
import type { PreviewReadRequest, PreviewReadResponse } from '../discovery/discovery-preview.ts';
import type {
  DiscoveryAnswerRequest,
  DiscoveryCancelRequest,
  DiscoveryExplorationResumeRequest,
  DiscoveryProjectQuery,
  DiscoveryResumeRequest,
  DiscoveryStartRequest,
  WaitingResumeRequest,
} from '../discovery/discovery-requests.ts';
import type { DiscoveryStateReply } from '../discovery/discovery-state.ts';
import type {
  MobileSecretDeleteRequest,
  MobileSecretReply,
  MobileSecretRequest,
  MobileSecretScope,
} from '../mobile-runs/mobile-secrets.ts';
import type { OutboxStatusQuery, OutboxStatusReply } from '../mobile-runs/outbox-status.ts';
import type { MappingSummary } from '../mobile-runs/scenario-mapping.ts';
import type { WorkerStartRequest, WorkerState } from '../mobile-runs/worker-state.ts';
import type {
  WebCredentialReply,
  WebCredentialRequestScope,
  WebCredentialSaveRequest,
} from '../web-runs/web-credentials.ts';
import type { WebLocalApprovalReply, WebLocalApprovalRevocation } from '../web-runs/web-local-approvals.ts';
import type { WebRunStartReply, WebRunStartRequest, WebRunState } from '../web-runs/web-run-state.ts';
import type { AgentRegistration, AgentState } from './agent-state.ts';
import type { ApiProxyReply, ApiProxyRequest } from './api-proxy.ts';
import type { DesktopSession } from './desktop-session.ts';
import type { ImageUploadReply, ImageUploadRequest } from './image-upload.ts';
import type { RunCancelReply } from './run-cancel-reply.ts';
import type { LocalDataCleanup, UpdateStatus } from './update-status.ts';

export type HostPlatform = 'darwin' | 'win32' | 'linux';

/** Each request channel with what the page sends and what the main process answers. */
export type ChannelMap = {
  'app:get-version': () => string;
  'app:get-platform': () => HostPlatform;
  'app:ping': () => { message: string; timestamp: number };
  'app:quit': () => void;
  'app:set-open-work': (hasOpenWork: boolean) => void;
  'app:set-batch-running': (isRunning: boolean) => void;
  'app:download-update': () => UpdateStatus;
  'app:install-update': () => boolean;
  'app:check-update': () => UpdateStatus;
  'app:get-update-status': () => UpdateStatus;
  'app:clean-local-data': () => LocalDataCleanup;
  'auth:cancel-api': (requestId: string) => void;
  'auth:upload-file': (upload: ImageUploadRequest) => ImageUploadReply;
  'auth:request-api': (request: ApiProxyRequest) => ApiProxyReply;
  'auth:cancel-login': () => void;
  'auth:start-login': () => DesktopSession;
  'auth:logout': () => void;
  'auth:get-session': () => DesktopSession | null;
  'auth:get-server-url': () => string;
  'auth:set-server-url': (origin: string) => void;
  'agent:ensure-project': (projectId: string) => AgentState;
  'agent:get-state': () => AgentState;
  'agent:register': (registration: AgentRegistration) => AgentState;
  'agent:rotate': () => AgentState;
  'agent:disconnect': () => AgentState;
  'worker:start': (request: WorkerStartRequest) => WorkerState;
  'worker:stop': () => WorkerState;
  'worker:get-state': () => WorkerState;
  'worker:get-outbox-summary': (query: OutboxStatusQuery) => OutboxStatusReply;
  'inspector:open': (request: InspectorOpenRequest) => ScreenCapture;
  'inspector:validate-target': (target: InspectorTargetRef) => ValidatedTarget;
  'inspector:save': (request: InspectorSaveRequest) => ApiProxyReply;
  'inspector:register-mapping': (request: InspectorMappingRequest) => MappingSummary;
  'inspector:close': (captureId: string) => void;
  'inspector:capture-screen': (request: InspectorOpenRequest) => ScreenCapture;
  'design-capture:start': (request: DesignCaptureStartRequest) => DesignCaptureStartReply;
  'design-capture:frame': (request: DesignCaptureFrameRequest) => DesignCaptureFrameReply | null;
  'design-capture:snapshot': (request: DesignCaptureSnapshotRequest) => DesignCaptureSnapshotReply;
  'design-capture:stop': (session: DesignCaptureSessionRef) => void;
  'discovery:get-capabilities': () => DiscoveryCapabilities;
  'discovery:start': (request: DiscoveryStartRequest) => DiscoveryStateReply;
  'discovery:resume-waiting': (request: WaitingResumeRequest) => DiscoveryStateReply;
  'discovery:resume-exploration': (request: DiscoveryExplorationResumeRequest) => DiscoveryStateReply;
  'discovery:resume-assets': (request: DiscoveryResumeRequest) => DiscoveryStateReply;
  'discovery:read': (query: DiscoveryProjectQuery) => DiscoveryStateReply;
  'discovery:preview': (request: PreviewReadRequest) => PreviewReadResponse;
  'discovery:cancel': (request: DiscoveryCancelRequest) => DiscoveryStateReply;
  'discovery:answer': (request: DiscoveryAnswerRequest) => DiscoveryStateReply;
  'devices:open-store': (request: AppStoreRequest) => void;
  'devices:session-states': () => DeviceSessionState[];
  'runner:get-devices': () => DeviceInfo[];
  'runner:android-automation-helpers': (request: HelperInventoryRequest) => HelperInventoryReply;
  'runner:android-helpers-cleanup': (request: HelperCleanupRequest) => HelperCleanupResult;
  'runner:cancel-run': () => RunCancelReply;
  'runner:get-diagnostics': (request?: AppiumPrepareRequest) => DiagnosticsReply;
  'runner:emergency-stop': () => { success: boolean; timestamp: number };
  'virtual-devices:setup': (request: VirtualDeviceSetupRequest) => VirtualDeviceSetupState;
  'virtual-devices:list': () => VirtualDeviceList;
  'virtual-devices:start': (request: VirtualDeviceStartRequest) => VirtualDeviceStartReply;
  'appium:prepare': (request?: AppiumPrepareRequest) => AppiumPrepareReply;
  'automation:request-consent': (request: AutomationConsentRequest) => string;
  'ios-signing:get': (scope: IosSigningScope) => IosSigningReply;
  'ios-signing:save': (request: IosSigningSaveRequest) => IosSigningReply;
  'ios-signing:delete': (scope: IosSigningScope) => IosSigningReply;
  'mobile-secrets:register': (request: MobileSecretRequest) => MobileSecretReply;
  'mobile-secrets:list': (scope: MobileSecretScope) => MobileSecretReply;
  'mobile-secrets:delete': (request: MobileSecretDeleteRequest) => MobileSecretReply;
  'web-credential:register': (request: WebCredentialSaveRequest) => WebCredentialReply;
  'web-credential:list': (scope: WebCredentialRequestScope) => WebCredentialReply;
  'web-credential:delete': (scope: WebCredentialRequestScope) => WebCredentialReply;
  'web-local-approvals:list': (scope: WebCredentialRequestScope) => WebLocalApprovalReply;
  'web-local-approvals:revoke': (request: WebLocalApprovalRevocation) => WebLocalApprovalReply;
  'web-run:start': (request: WebRunStartRequest) => WebRunStartReply;
  'web-run:stop': () => WebRunState;
  'web-run:state': () => WebRunState;
  'web-run:recover': () => WebRunState;
  'web-run:project': (projectId: string | null) => void;
};

export type RequestChannel = keyof ChannelMap;

/** Each event that the main process sends to the main window's page, with its values. */
export type EventMap = {
  'auth:session-invalidated': [];
  'auth:api-progress': [requestId: string, text: string];
  'app:navigate': [direction: 'back' | 'forward'];
  'runner:emergency-stop-ended': [isConfirmed: boolean];
  'discovery:attention': [projectId: string];
};
