import { z } from 'zod';
import { boundedText, DiscoveryRef, isTrimmed, printableText, ScopeId, Uuid } from '../primitives.ts';
import { DiscoveryPlatform } from './discovery-codes.ts';

/** Android package or iOS bundle id. Some records set no greatest length for it. */
export const UnboundedPackageName = z.string().regex(/^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9_-]+)*$/);
export const PackageName = UnboundedPackageName.max(200);

export const ModelName = boundedText(200).regex(printableText).refine(isTrimmed);

/** Names the probe that proved a model usable. */
export const ProbeId = boundedText(4096);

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

export const DiscoveryStartIntent = z.strictObject({
  selectedModel: ModelName,
  probeId: ProbeId,
  idempotencyKey: DiscoveryRef,
  consentTicket: Uuid,
});
export type DiscoveryStartIntent = z.infer<typeof DiscoveryStartIntent>;
