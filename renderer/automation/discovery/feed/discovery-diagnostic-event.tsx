import { Text } from '@mantine/core';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';
import { discoveryErrorKey } from '../../../core/errors/discovery-error-key.ts';
import { formatMoment } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { diagnosticStep } from './diagnostic-step.ts';

const block = 'vostrel-discovery-diagnostic';

type Props = {
  event: DiscoveryDiagnostic;
  /** The failure that is told of beside it. */
  toldCode?: string | undefined;
};

/** One request or step of the exploration, with what is known of how it ended. */
export function DiscoveryDiagnosticEvent({ event, toldCode }: Props) {
  const { t, language } = useTranslation();
  const { operation, method, endpoint, recordedAt, durationMs, status, reason, code, requestId } = event;
  const step = diagnosticStep(event);
  const isLocal = method === 'LOCAL';
  const causeKey =
    (status === 404 && 'appDiscovery.diagnostic.notFound') ||
    (reason === 'LOCAL' && discoveryErrorKey(code)) ||
    (reason && (`appDiscovery.diagnostic.reason.${reason}` as const));
  const timing = [
    formatMoment(language, recordedAt),
    durationMs !== undefined && `${durationMs} ms`,
    status !== undefined && `HTTP ${status}`,
  ];
  return (
    <div className={`${block}__root`}>
      <Text size="sm" fw={600}>
        {t(`appDiscovery.diagnostic.operation.${operation}`)}
      </Text>
      {step && <Text size="sm">{t(`appDiscovery.diagnostic.step.${step}`)}</Text>}
      {!isLocal && (
        <Text size="xs" ff="monospace" className={`${block}__endpoint`}>
          {method} {endpoint}
        </Text>
      )}
      <Text size="xs" c="dimmed">
        {timing.filter(Boolean).join(' · ')}
      </Text>
      {causeKey && !(isLocal && code === toldCode) && <Text size="sm">{t(causeKey)}</Text>}
      {code && !isLocal && (
        <Text size="xs" ff="monospace">
          {code}
        </Text>
      )}
      <Text size="xs" c="dimmed" className={`${block}__request`}>
        {t('appDiscovery.diagnostic.requestId')}: {requestId}
      </Text>
    </div>
  );
}
