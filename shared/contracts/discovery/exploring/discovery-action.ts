import { z } from 'zod';
import { DiscoveryRef, LeaseToken, Sha256Hex, Version } from '../../primitives.ts';
import { rule } from '../../record-rule.ts';
import { DiscoveryErrorCode, DiscoveryScrollDirection } from '../discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';

const Action = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('TAP'), elementRef: DiscoveryRef }),
  z.strictObject({
    type: z.literal('SCROLL'),
    /** Null scrolls the window. */
    elementRef: DiscoveryRef.nullable(),
    direction: DiscoveryScrollDirection,
  }),
  z.strictObject({ type: z.literal('BACK') }),
  z.strictObject({
    type: z.literal('WAIT'),
    waitMs: z.int().min(DISCOVERY_LIMITS.waitMinMs).max(DISCOVERY_LIMITS.waitMaxMs),
  }),
]);

/** One action on the device. The order of the fields is part of the action's hash. */
export const ActionCommand = z.strictObject({
  actionKey: DiscoveryRef,
  observationRef: DiscoveryRef,
  expectedRunVersion: Version,
  executionEpoch: Version,
  action: Action,
});
export type ActionCommand = z.infer<typeof ActionCommand>;

const ActionPhase = z.enum(['DISPATCHING', 'OBSERVED', 'UNKNOWN']);
const evidenceFields = {
  phase: ActionPhase,
  afterObservationRef: DiscoveryRef.nullable(),
  safeErrorCode: DiscoveryErrorCode.nullable(),
};

/** Only an observed action names the observation that followed it, and only one with an unknown outcome an error. */
const hasPhaseEvidence = (report: z.infer<z.ZodObject<typeof evidenceFields>>) =>
  (report.afterObservationRef !== null) === (report.phase === 'OBSERVED') &&
  (report.safeErrorCode !== null) === (report.phase === 'UNKNOWN');

export const ActionPhaseReport = z
  .strictObject({
    actionKey: DiscoveryRef,
    observationRef: DiscoveryRef,
    executionEpoch: Version,
    expectedRunVersion: Version,
    leaseToken: LeaseToken,
    actionHash: Sha256Hex,
    ...evidenceFields,
  })
  .check(rule(hasPhaseEvidence, 'Invalid action phase evidence'));
export type ActionPhaseReport = z.infer<typeof ActionPhaseReport>;

/** The service's answer to a phase report. Only a granted one allows touching the device, and only once. */
export const DispatchPermission = z
  .strictObject({
    actionKey: DiscoveryRef,
    observationRef: DiscoveryRef,
    executionEpoch: Version,
    actionHash: Sha256Hex,
    transitionRef: DiscoveryRef,
    originalRunVersion: Version,
    acceptedRunVersion: Version,
    ...evidenceFields,
    currentRunVersion: Version,
    replayed: z.boolean(),
    dispatchGranted: z.boolean(),
  })
  .check(
    rule(
      (permission) =>
        hasPhaseEvidence(permission) && permission.acceptedRunVersion > permission.originalRunVersion,
      'Invalid action acknowledgement',
    ),
    rule(
      (permission) =>
        permission.currentRunVersion >= permission.acceptedRunVersion &&
        permission.dispatchGranted === (!permission.replayed && permission.phase === 'DISPATCHING'),
      'Invalid dispatch permission',
    ),
  );
export type DispatchPermission = z.infer<typeof DispatchPermission>;
