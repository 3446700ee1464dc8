import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { DiscoveryOwnerJournal } from '../../discovery/journals/owner-journal.ts';
import type { DiscoveryAttentionNotifier } from './discovery-attention-notifier.ts';

const attentionMs = 1_000;
const retentionMs = 3_600_000;

type WatchedDiscovery = {
  discoveryController: Pick<DiscoveryController, 'getState' | 'isBusy'>;
  discoveryOwnerJournal: Pick<DiscoveryOwnerJournal, 'retryCleanup'>;
};

/** Looks for questions to the user, and now and then clears what finished explorations have left. */
export function watchDiscovery(
  notifier: DiscoveryAttentionNotifier,
  { discoveryController, discoveryOwnerJournal }: WatchedDiscovery,
): () => void {
  const attention = setInterval(() => {
    try {
      notifier.update(discoveryController.getState());
    } catch {
      // The next look is a second away.
    }
  }, attentionMs).unref();

  const clearLeftovers = () => {
    if (!discoveryController.isBusy()) discoveryOwnerJournal.retryCleanup();
  };
  clearLeftovers();
  const retention = setInterval(clearLeftovers, retentionMs).unref();

  return () => {
    clearInterval(attention);
    clearInterval(retention);
    notifier.clear();
  };
}
