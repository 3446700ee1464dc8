import type {
  DiscoveryPreview,
  PreviewFrame,
  PreviewStage,
} from '../../../shared/contracts/discovery/discovery-preview.ts';
import type { LocalIdentity } from '../../core/session/local-identity.ts';

/** Whose run a picture shows. */
export type PreviewOwner = LocalIdentity & { projectId: string; runId: string; executionEpoch: number };

export type PreviewCapture = {
  /** PNG, with or without the head of a data address. */
  screenshotBase64: string;
  width: number;
  height: number;
  observationRef: string;
  capturedAt: number;
  purpose?: PreviewFrame['purpose'];
};

/** Takes what one writer shows. A picture that can't be shown never fails the run. */
export type PreviewSink = {
  readonly shown: Readonly<Pick<DiscoveryPreview, 'stage' | 'frame'>>;
  stage(stage: PreviewStage): void;
  frame(capture: PreviewCapture): void;
  /** `null`: the device could not be shown just now. */
  liveFrame(capture: PreviewCapture | null): void;
  close(clearFrames?: boolean): void;
};

/** Where a run shows what it sees. Opening ends whatever was shown before. */
export type PreviewTelemetry = { open(owner: PreviewOwner, signal: AbortSignal): PreviewSink };
