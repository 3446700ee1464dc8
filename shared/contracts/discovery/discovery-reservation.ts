/*
 * Describes how a start reserves a run: the request, the reservation that comes back, and a lookup
 * by idempotency key for a start whose reply got lost. Both replies that carry a run insist that
 * the user who asks owns it. The resume contracts reuse `DiscoveryReservation` for runs that are
 * reserved again.
 */
import { z } from 'zod';
import { boundedText, DiscoveryRef, ScopeId, Sha256Hex } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { DISCOVERY_CONTRACT_VERSION, DiscoveryCapabilities } from './discovery-capabilities.ts';
import { DiscoveryRunSummary } from './discovery-run.ts';
import { DiscoverySelection, ModelName, PackageName, ProbeId } from './discovery-selection.ts';

/**
 * `consent` has to be true, and `replaceExistingDiscovery` is either true or left out; an explicit
 * false is refused for both.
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

export const PromptVersion = boundedText(80);

/**
 * A newly created run has to be `PREPARING` at version 2 and epoch 1, so version 3 with `created`
 * true fails. With `created` false only ownership is checked.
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
 * The run has to match its selection in project, package and platform.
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
