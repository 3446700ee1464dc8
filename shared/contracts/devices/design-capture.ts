import { z } from 'zod';
import { DiscoveryPlatform } from '../discovery/discovery-codes.ts';
import { boundedText, Uuid } from '../primitives.ts';
import type { IosSessionFailureCode } from './ios-session-failure.ts';

export const DesignCaptureStartRequest = z.strictObject({
  projectId: boundedText(200),
  platform: DiscoveryPlatform,
  deviceId: boundedText(200),
  consentTicket: Uuid,
});
export type DesignCaptureStartRequest = z.infer<typeof DesignCaptureStartRequest>;

export const DesignCaptureSessionRef = z.strictObject({ sessionId: Uuid });
export type DesignCaptureSessionRef = z.infer<typeof DesignCaptureSessionRef>;

export const DesignCaptureFrameRequest = z.strictObject({
  sessionId: Uuid,
  /** The last frame that the page holds. */
  after: z.int().min(0),
});
export type DesignCaptureFrameRequest = z.infer<typeof DesignCaptureFrameRequest>;

export const DesignCaptureSnapshotRequest = z.strictObject({ sessionId: Uuid, seq: z.int().min(1) });
export type DesignCaptureSnapshotRequest = z.infer<typeof DesignCaptureSnapshotRequest>;

export type DesignCaptureCode =
  | 'INPUT_INVALID'
  | 'BUSY'
  | 'ENDED'
  | 'SESSION_CHANGED'
  | 'ABANDONED'
  | 'DEVICE_DISCONNECTED'
  | 'START_FAILED'
  | 'ENGINE_UNAVAILABLE'
  | 'PROJECT_UNAVAILABLE'
  | 'TARGET_MISSING'
  | 'CONSENT_REQUIRED'
  | 'DEVICE_UNAVAILABLE'
  | 'LEASE_UNAVAILABLE'
  | IosSessionFailureCode;

export type DesignCaptureSession = {
  sessionId: string;
  projectId: string;
  platform: DiscoveryPlatform;
  deviceId: string;
  /** The project's app that is shown. */
  appIdentifier: string;
};

export type DesignCaptureStartReply =
  | { success: true; session: DesignCaptureSession }
  | {
      success: false;
      code: DesignCaptureCode;
      /** Present when the device may still be held by a session that did not end. */
      sessionCleanupConfirmed?: false;
    };

/** The size of a picture and when it was taken, in milliseconds since the epoch. */
type FrameFacts = { seq: number; capturedAt: number; width: number; height: number };

/** A frame as a small JPEG. */
export type DesignCaptureFramePreview = FrameFacts & { dataUrl: string };

export type DesignCaptureFrameReply = {
  sessionId: string;
  status: 'starting' | 'live' | 'ended';
  endedCode?: DesignCaptureCode;
  /** Null when the page already has the newest frame. */
  frame: DesignCaptureFramePreview | null;
};

export type DesignCaptureSnapshotReply =
  | ({ success: true; pngBase64: string } & FrameFacts)
  | { success: false; code: 'INPUT_INVALID' | 'ENDED' | 'STALE_FRAME' };
