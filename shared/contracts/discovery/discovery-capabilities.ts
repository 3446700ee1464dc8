/*
 * Holds the protocol and contract versions of this application and the shape in which capabilities
 * are exchanged. The schema also accepts WEB, although the local list names only ANDROID and IOS.
 */
import { z } from 'zod';
import { boundedText } from '../primitives.ts';

export const DISCOVERY_PROTOCOL_VERSION = 4;
export const DISCOVERY_CONTRACT_VERSION = '1';

/** Which forms of the discovery protocol one side speaks, and for which platforms. */
export const DiscoveryCapabilities = z.strictObject({
  protocolVersion: z.int().positive(),
  contractVersions: z.array(boundedText(20)).min(1).max(10),
  platforms: z
    .array(z.enum(['ANDROID', 'IOS', 'WEB']))
    .min(1)
    .max(3),
});
export type DiscoveryCapabilities = z.infer<typeof DiscoveryCapabilities>;

/**
 * `supportsDeviceReplacement` may be absent, so a reader meets three states: true, false and
 * undefined.
 */
export const DiscoveryCapabilityReply = z.strictObject({
  ...DiscoveryCapabilities.shape,
  enabled: z.boolean(),
  supportsDeviceReplacement: z.boolean().optional(),
});
export type DiscoveryCapabilityReply = z.infer<typeof DiscoveryCapabilityReply>;

/** What this application supports. */
export const localDiscoveryCapabilities = (): DiscoveryCapabilities => ({
  protocolVersion: DISCOVERY_PROTOCOL_VERSION,
  contractVersions: [DISCOVERY_CONTRACT_VERSION],
  platforms: ['ANDROID', 'IOS'],
});
