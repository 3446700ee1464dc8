/*
 * Describes and validates the messages that start a discovery run: the request to reserve one, the
 * reservation that answers it, and the lookup by which a caller learns what became of a start. The
 * idempotency key ties them together, since the reservation request, the start intent and the
 * lookup request all carry it. Strict objects reject unknown keys, and the checks on the two
 * replies compare their parts, so a reply about a run of another owner fails to parse.
 */
import { z } from 'zod';
import { DISCOVERY_CONTRACT_VERSION, DiscoveryCapabilities } from './discovery-capabilities.ts';
import { DiscoveryPlatform } from './discovery-codes.ts';
import { DiscoveryRunSummary } from './discovery-run.ts';
import {
  boundedText,
  DiscoveryRef,
  isTrimmed,
  printableText,
  ScopeId,
  Sha256Hex,
  Uuid,
} from './primitives.ts';
import { rule } from './record-rule.ts';

/** Android package or iOS bundle id. */
export const PackageLabels = z.string().regex(/^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9_-]+)*$/);
/**
 * Every dot needs a label on both sides: `com.example` passes, `com..example` and `com.` do not. A
 * single label without a dot passes too.
 */
export const PackageName = PackageLabels.max(200);

export const ModelName = boundedText(200).regex(printableText).refine(isTrimmed);

/** Names the probe that proved a model usable. */
export const ProbeId = boundedText(4096);

/**
 * Consent must be literally true, and `replaceExistingDiscovery` is either true or left out; an
 * explicit false is rejected.
 */
export const DiscoveryReservationRequest = z.strictObject({
  agentId: ScopeId,
  deviceId: ScopeId,
  packageSnapshot: PackageName,
  selectedModel: ModelName,
  probeId: ProbeId,
  capabilities: DiscoveryCapabilities,
  consent: z.literal(true),
  replaceExistingDiscovery: z.literal(true).optional(),
  idempotencyKey: DiscoveryRef,
});
export type DiscoveryReservationRequest = z.infer<typeof DiscoveryReservationRequest>;

export const DiscoveryStartIntent = z.strictObject({
  selectedModel: ModelName,
  probeId: ProbeId,
  idempotencyKey: DiscoveryRef,
  consentTicket: Uuid,
});
export type DiscoveryStartIntent = z.infer<typeof DiscoveryStartIntent>;

/** The device and app that a run is bound to. */
export const DiscoverySelection = z.strictObject({
  projectId: ScopeId,
  agentId: ScopeId,
  /** The service's id of the device. */
  deviceId: ScopeId,
  /** The device's own serial number or UDID. */
  deviceKeySnapshot: boundedText(200),
  platform: DiscoveryPlatform.default('ANDROID'),
  packageSnapshot: PackageName,
});
export type DiscoverySelection = z.infer<typeof DiscoverySelection>;

export const PromptVersion = boundedText(80);

/**
 * A run that was just created must be in one exact state: PREPARING, version 2, epoch 1. With
 * `created` false the run may have moved on, so ownership alone is checked.
 */
export const DiscoveryReservation = z
  .strictObject({
    run: DiscoveryRunSummary,
    agentId: ScopeId,
    deviceKeySnapshot: boundedText(200),
    configurationHash: Sha256Hex,
    contractVersion: z.literal(DISCOVERY_CONTRACT_VERSION),
    promptVersion: PromptVersion,
    created: z.boolean(),
  })
  .check(
    rule(
      ({ run, created }) =>
        run.isOwner &&
        (!created || (run.status === 'PREPARING' && run.version === 2 && run.executionEpoch === 1)),
    ),
  );
export type DiscoveryReservation = z.infer<typeof DiscoveryReservation>;

/** Asks whether a start that never got its answer has reserved a run. */
export const StartLookupRequest = z.strictObject({ idempotencyKey: DiscoveryRef });
export type StartLookupRequest = z.infer<typeof StartLookupRequest>;

/**
 * The run must match the selection in project, package and platform. A selection without a
 * platform has become ANDROID by the time of the check, so an IOS run beside it is refused.
 */
export const StartLookupReply = z.discriminatedUnion('found', [
  z.strictObject({ found: z.literal(false) }),
  z
    .strictObject({ found: z.literal(true), selection: DiscoverySelection, run: DiscoveryRunSummary })
    .check(
      rule(
        ({ selection, run }) =>
          run.isOwner &&
          run.projectId === selection.projectId &&
          run.packageSnapshot === selection.packageSnapshot &&
          run.platform === selection.platform,
      ),
    ),
]);
export type StartLookupReply = z.infer<typeof StartLookupReply>;
