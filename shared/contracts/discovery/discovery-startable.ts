import {
  DISCOVERY_CONTRACT_VERSION,
  DISCOVERY_PROTOCOL_VERSION,
  DiscoveryCapabilities,
  DiscoveryCapabilityReply,
} from './discovery-capabilities.ts';

type Startable = { canStart: boolean; reason: null | 'FEATURE_DISABLED' | 'PROTOCOL_UNSUPPORTED' };

const supports = (
  capabilities: DiscoveryCapabilities,
  platform: DiscoveryCapabilities['platforms'][number],
) =>
  capabilities.protocolVersion === DISCOVERY_PROTOCOL_VERSION &&
  capabilities.contractVersions.includes(DISCOVERY_CONTRACT_VERSION) &&
  capabilities.platforms.includes(platform);

/** Whether this application and the service understand each other well enough to explore an app. */
export function isDiscoveryStartable(
  desktop: unknown,
  server: unknown,
  platform: DiscoveryCapabilities['platforms'][number] = 'ANDROID',
): Startable {
  const local = DiscoveryCapabilities.safeParse(desktop).data;
  const remote = DiscoveryCapabilityReply.safeParse(server).data;
  if (!local || !remote) return { canStart: false, reason: 'PROTOCOL_UNSUPPORTED' };
  if (!remote.enabled) return { canStart: false, reason: 'FEATURE_DISABLED' };
  const canStart = supports(local, platform) && supports(remote, platform);
  return { canStart, reason: canStart ? null : 'PROTOCOL_UNSUPPORTED' };
}
