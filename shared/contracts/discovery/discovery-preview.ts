import { z } from 'zod';
import { ScopeId, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DiscoveryErrorCode } from './discovery-codes.ts';

export const PreviewStage = z.enum(['CAPTURING', 'UPLOADING', 'ANALYZING', 'ACTING', 'VERIFYING']);
export type PreviewStage = z.infer<typeof PreviewStage>;

/** A picture of the device, small enough for the page. */
export const PreviewFrame = z.strictObject({
  purpose: z.enum(['USER_REVIEW', 'LIVE_PREVIEW']).optional(),
  captureRef: ScopeId,
  /** Milliseconds since the epoch. */
  capturedAt: z.int().positive(),
  width: z.int().min(1).max(512),
  height: z.int().min(1).max(1024),
  dataUrl: z
    .string()
    .max(3_000_000)
    .regex(/^data:image\/png;base64,iVBORw0KGgo[A-Za-z0-9+/]*={0,2}$/),
});
export type PreviewFrame = z.infer<typeof PreviewFrame>;

const PreviewRevision = z.int().positive();

/** What the device shows during a run, and what the run is doing with it. */
export const DiscoveryPreview = z
  .strictObject({
    revision: PreviewRevision,
    executionEpoch: Version,
    stage: PreviewStage.nullable(),
    active: z.boolean(),
    /** Whether the last observation could not be shown. */
    unavailable: z.boolean(),
    frame: PreviewFrame.nullable(),
    liveFrame: PreviewFrame.nullable().optional(),
    liveUnavailable: z.boolean().optional(),
  })
  .check(rule(({ frame, unavailable }) => !(frame && unavailable)));
export type DiscoveryPreview = z.infer<typeof DiscoveryPreview>;

export const PreviewReadRequest = z.strictObject({
  projectId: ScopeId,
  runId: ScopeId,
  /** The revision that the page already shows. */
  afterRevision: PreviewRevision.optional(),
});
export type PreviewReadRequest = z.infer<typeof PreviewReadRequest>;

export const PreviewReadResponse = z.union([
  z.strictObject({ success: z.literal(false), error: z.strictObject({ code: DiscoveryErrorCode }) }),
  z.strictObject({
    success: z.literal(true),
    projectId: ScopeId,
    runId: ScopeId,
    unchanged: z.literal(true),
    preview: z.null(),
  }),
  z.strictObject({
    success: z.literal(true),
    projectId: ScopeId,
    runId: ScopeId,
    unchanged: z.literal(false),
    preview: DiscoveryPreview.nullable(),
  }),
]);
export type PreviewReadResponse = z.infer<typeof PreviewReadResponse>;
