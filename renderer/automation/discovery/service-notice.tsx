/*
 * Picks at most one warning about the service and renders nothing if there is no reason for one.
 */
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { DiscoveryNotice } from './discovery-notice.tsx';
import type { DiscoveryPage } from './use-discovery-page.ts';

/** Says that the service gives no answer, and what becomes of the run meanwhile. */
export function ServiceNotice({ page }: { page: DiscoveryPage }) {
  const { t } = useTranslation();
  const { state, phase, standing } = page;
  const isOnline = useOnlineStatus();
  // Being offline takes precedence over the silence the page reports.
  const silence = isOnline ? standing.silence : 'appDiscovery.ui.offline';
  const awaited = phase === 'STOPPING' ? 'appDiscovery.ui.awaitsStop' : 'appDiscovery.ui.awaitsResults';
  // A run that awaits the service outranks both, so its text appears even when offline; the phase
  // `STOPPING` selects the one about stopping.
  const reason = state?.awaitsService ? awaited : silence;
  if (!reason) return null;
  return (
    <DiscoveryNotice tone="warning" role="alert">
      {t(reason)}
    </DiscoveryNotice>
  );
}
