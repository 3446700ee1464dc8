import type { DeviceServices } from '../services/device-services.ts';
import type { DiscoveryAttentionNotifier } from './discovery-attention-notifier.ts';

const attentionMs = 1_000;
const retentionMs = 3_600_000;

type WatchedServices = Pick<DeviceServices, 'getDiscoveryState' | 'retryDiscoveryRetention'>;

/** Looks for questions to the user, and now and then clears what finished explorations have left. */
export function watchDiscovery(notifier: DiscoveryAttentionNotifier, services: WatchedServices): () => void {
  const attention = setInterval(() => {
    try {
      notifier.update(services.getDiscoveryState());
    } catch {
      // The next look is a second away.
    }
  }, attentionMs).unref();

  const clearLeftovers = () => void services.retryDiscoveryRetention().catch(() => {});
  clearLeftovers();
  const retention = setInterval(clearLeftovers, retentionMs).unref();

  return () => {
    clearInterval(attention);
    clearInterval(retention);
    notifier.clear();
  };
}
