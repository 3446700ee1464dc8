import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import { DiscoveryNotice } from './discovery-notice.tsx';
import type { DiscoveryPage } from './use-discovery-page.ts';

/** Says that the service gives no answer, and what becomes of the run meanwhile. */
export function ServiceNotice({ page }: { page: DiscoveryPage }) {
  const { t } = useTranslation();
  const { state, phase, standing } = page;
  const isOnline = useOnlineStatus();
  if (isOnline && !standing.isServiceSilent && !state?.awaitsService) return null;
  const awaited = phase === 'STOPPING' ? 'awaitsStop' : 'awaitsResults';
  return (
    <DiscoveryNotice tone="warning" role="alert">
      {t(`appDiscovery.ui.${state?.awaitsService ? awaited : 'offline'}`)}
    </DiscoveryNotice>
  );
}
