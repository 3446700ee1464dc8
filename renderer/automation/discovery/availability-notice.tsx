import { Text } from '@mantine/core';
import { DISCOVERY_ERRORS } from '../../../shared/contracts/discovery/discovery-errors.ts';
import type { DiscoveryAvailability } from '../../core/data/discovery/discovery-availability.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { DiscoveryNotice } from './discovery-notice.tsx';

/** Says why no app can be explored with this application and service. */
export function AvailabilityNotice({ availability }: { availability: DiscoveryAvailability }) {
  const { t } = useTranslation();
  const { reason, serverUpdateRequired } = availability;
  if (!reason) return null;
  return (
    <DiscoveryNotice tone="warning">
      <Text size="sm">{t(DISCOVERY_ERRORS[reason])}</Text>
      {reason === 'PROTOCOL_UNSUPPORTED' && (
        <Text size="sm">
          {t(
            serverUpdateRequired
              ? 'appDiscovery.ui.serverUpdateRequired'
              : 'appDiscovery.ui.compatibilityHelp',
          )}
        </Text>
      )}
    </DiscoveryNotice>
  );
}
