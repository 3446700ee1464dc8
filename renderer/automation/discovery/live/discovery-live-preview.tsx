import { Button, Loader, Text, Title } from '@mantine/core';
import { useId } from 'react';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import type {
  DiscoveryPreview,
  PreviewFrame,
} from '../../../../shared/contracts/discovery/discovery-preview.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { formatTimeOfDay } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { isWorkingPhase } from '../live-discovery.ts';
import './live-preview.css';
import { useDecodedFrame } from './use-decoded-frame.ts';

type Props = {
  preview: DiscoveryPreview | null | undefined;
  phase: DiscoveryState['phase'];
  error: unknown;
  retrying: boolean;
  onRetry: () => void;
  className?: string;
};

const block = 'vostrel-app-discovery-preview';

function latestFrame({ frame, liveFrame }: DiscoveryPreview): PreviewFrame | undefined {
  if (frame && liveFrame) return liveFrame.capturedAt > frame.capturedAt ? liveFrame : frame;
  return liveFrame ?? frame ?? undefined;
}

/** The device's screen as it was last seen, and what the exploration is doing with it. */
export function DiscoveryLivePreview({ preview, phase, error, retrying, onRetry, className = '' }: Props) {
  const { t, language } = useTranslation();
  const candidate = preview && !error ? latestFrame(preview) : undefined;
  const { frame, hasFailed, retry } = useDecodedFrame(candidate);
  const titleId = useId();

  const code = error instanceof DiscoveryContractError ? error.code : undefined;
  const isUnsupported = code === 'PROTOCOL_UNSUPPORTED';
  const isWorking = !error && isWorkingPhase(phase);
  const isStale = preview?.liveUnavailable === true;
  const isUnavailable =
    Boolean(error) || hasFailed || isStale || (preview?.unavailable === true && !candidate);

  const stage = phase === 'RUNNING' && preview?.active ? preview.stage : null;
  const placeholder = () => {
    if (isUnavailable) return isUnsupported ? 'unsupported' : 'unavailable';
    return isWorking ? 'collecting' : 'empty';
  };

  return (
    <section className={`${block} ${className}`.trimEnd()} aria-labelledby={titleId}>
      <Title order={3} size="h5" id={titleId}>
        {t('appDiscovery.preview.title')}
      </Title>
      <div className={`${block}__stage`}>
        {isWorking && <Loader size={14} aria-hidden />}
        <Text size="sm" className={`${block}__stage-text`} data-longest={t('appDiscovery.preview.ANALYZING')}>
          <span>{t(stage ? `appDiscovery.preview.${stage}` : `appDiscovery.ui.${phase}`)}</span>
        </Text>
      </div>
      <div className={`${block}__viewport`}>
        {frame ? (
          <img
            src={frame.dataUrl}
            alt={t('appDiscovery.preview.alt')}
            width={frame.width}
            height={frame.height}
            // Decoded at once, or the screen would blink between two pictures.
            decoding="sync"
            className={`${block}__image`}
          />
        ) : (
          <Text size="sm" c="dimmed" className={`${block}__placeholder`}>
            {t(`appDiscovery.preview.${placeholder()}`)}
          </Text>
        )}
      </div>
      <div className={`${block}__notes`}>
        <Text size="xs" c="dimmed">
          {frame
            ? t('appDiscovery.preview.updated', {
                time: formatTimeOfDay(language, new Date(frame.capturedAt).toISOString()),
              })
            : t('appDiscovery.preview.help')}
        </Text>
        {frame && isStale && <Text size="xs">{t('appDiscovery.preview.stale')}</Text>}
        {frame && phase === 'WAITING_USER' && <Text size="xs">{t('appDiscovery.preview.paused')}</Text>}
        {code && !isUnsupported && (
          <Text size="xs" role="alert">
            {t(DISCOVERY_ERRORS[code])}
          </Text>
        )}
        {isUnavailable && !isUnsupported && (
          <Button
            variant="default"
            size="xs"
            loading={retrying}
            onClick={() => {
              retry();
              onRetry();
            }}
          >
            {t('appDiscovery.preview.retry')}
          </Button>
        )}
      </div>
    </section>
  );
}
