import { z } from 'zod';
import { DateTime } from '../../date-time.ts';
import {
  boundedText,
  DiscoveryRef,
  LeaseToken,
  ScopeId,
  Sha256Hex,
  Uuid,
  Version,
} from '../../primitives.ts';
import { rule } from '../../record-rule.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';
import { RunFence } from '../run-fence.ts';
import { NavigationConstraints } from './navigation-constraints.ts';

/** An element that the AI may choose. */
export const DiscoveryCandidate = z.strictObject({
  elementRef: DiscoveryRef,
  role: boundedText(120),
  text: z.string().max(1000),
  visible: z.literal(true),
  enabled: z.literal(true),
  allowedActions: z
    .array(z.enum(['TAP', 'SCROLL']))
    .min(1)
    .max(2),
});
export type DiscoveryCandidate = z.infer<typeof DiscoveryCandidate>;

/** One captured screen, as the service and its AI get to know it. */
export const DiscoveryObservation = z.strictObject({
  ...RunFence.shape,
  sequence: Version,
  leaseToken: LeaseToken,
  observationRef: DiscoveryRef,
  screenRef: DiscoveryRef,
  fingerprint: Sha256Hex,
  stateFingerprint: Sha256Hex.optional(),
  screenKey: Sha256Hex.optional(),
  navigationConstraints: NavigationConstraints.optional(),
  capturedAt: DateTime,
  expiresAt: DateTime,
  safeSummary: z.string().max(2000),
  /** Whether the screen had more candidates than are listed. */
  candidatesTruncated: z.boolean(),
  candidates: z.array(DiscoveryCandidate).max(DISCOVERY_LIMITS.candidates),
  image: z.strictObject({
    uploadId: DiscoveryRef,
    imageChecksum: Sha256Hex,
    width: Version,
    height: Version,
  }),
});
export type DiscoveryObservation = z.infer<typeof DiscoveryObservation>;

export const ObservationReceipt = z
  .strictObject({
    observationRef: DiscoveryRef,
    screenRef: DiscoveryRef,
    sequence: Version,
    acceptedRunVersion: Version,
    currentRunVersion: Version,
    replayed: z.boolean(),
  })
  .check(
    rule(({ acceptedRunVersion, currentRunVersion, replayed }) =>
      replayed ? acceptedRunVersion <= currentRunVersion : acceptedRunVersion === currentRunVersion,
    ),
  );
export type ObservationReceipt = z.infer<typeof ObservationReceipt>;

const ImageSide = z.int().min(1).max(16_384);

export const ObservationImageUploadRequest = z.strictObject({
  ...RunFence.shape,
  leaseToken: LeaseToken,
  observationRef: DiscoveryRef,
  idempotencyKey: Uuid,
  imageChecksum: Sha256Hex,
  sizeBytes: z.int().min(1).max(DISCOVERY_LIMITS.imageBytes),
  width: ImageSide,
  height: ImageSide,
});
export type ObservationImageUploadRequest = z.infer<typeof ObservationImageUploadRequest>;

export const ObservationImageUploadReply = z
  .strictObject({
    uploadId: ScopeId,
    observationRef: DiscoveryRef,
    executionEpoch: Version,
    runVersion: Version,
    imageChecksum: Sha256Hex,
    /** Whether the image is stored already; otherwise it goes to `upload`. */
    completed: z.boolean(),
    expiresAt: DateTime,
    upload: z
      .strictObject({
        url: z.url().max(4096),
        fields: z.record(z.string().max(200), z.string().max(16_384)),
      })
      .nullable(),
  })
  .check(rule(({ completed, upload }) => completed === (upload === null)));
export type ObservationImageUploadReply = z.infer<typeof ObservationImageUploadReply>;
