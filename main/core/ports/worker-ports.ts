import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import type {
  DesignCaptureFrameReply,
  DesignCaptureFrameRequest,
  DesignCaptureSessionRef,
  DesignCaptureSnapshotReply,
  DesignCaptureSnapshotRequest,
  DesignCaptureStartReply,
  DesignCaptureStartRequest,
} from '../../../shared/contracts/devices/design-capture.ts';
import type {
  InspectorCaptureRequest,
  InspectorMappingRequest,
  InspectorOpenRequest,
  InspectorSaveRequest,
  InspectorTargetRef,
  ValidatedTarget,
} from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import type {
  OutboxStatusQuery,
  OutboxStatusReply,
} from '../../../shared/contracts/mobile-runs/outbox-status.ts';
import type { MappingSummary } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import type { WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';

export type ExecutionStop = { hadExecution: boolean; stopped: boolean };

/** With `shutdown`, whatever is stopped refuses all later work. */
export type StopOptions = { shutdown?: boolean };

/** Takes queued tests from the server and runs them on the selected device, one after another. */
export type JobWorker = {
  getState(): WorkerState;
  start(selection: { deviceId: string; platform: MobilePlatform }): WorkerState;
  /** Stops taking jobs at once; with `clearAll` it also forgets the selected device. */
  pause(clearAll?: boolean): void;
  stop(options?: StopOptions): Promise<ExecutionStop>;
};

/** Counts the results that still wait on this computer; never fails. */
export type ReadLocalOutboxSummary = (query: OutboxStatusQuery) => Promise<OutboxStatusReply>;

/** Inspections that stay open on a device until they are closed. */
export type InspectorSessions = {
  open(request: InspectorOpenRequest): Promise<ScreenCapture>;
  validate(target: InspectorTargetRef): Promise<ValidatedTarget>;
  save(
    request: InspectorSaveRequest,
    saveScenario: (scenario: unknown) => Promise<ApiProxyReply>,
  ): Promise<ApiProxyReply>;
  registerMapping(request: InspectorMappingRequest): Promise<MappingSummary>;
  close(captureId: string): Promise<void>;
};

/** Takes one picture of an app's screen, with its elements. */
export type CaptureInspectorScreen = (selection: InspectorCaptureRequest) => Promise<ScreenCapture>;

/** Shows a device's screen live and keeps pictures of it as designs. */
export type DesignCapture = {
  start(request: DesignCaptureStartRequest): Promise<DesignCaptureStartReply>;
  readFrame(request: DesignCaptureFrameRequest): Promise<DesignCaptureFrameReply | null>;
  snapshot(request: DesignCaptureSnapshotRequest): Promise<DesignCaptureSnapshotReply>;
  stop(session: DesignCaptureSessionRef): Promise<void>;
  stopAll(): Promise<void>;
};
