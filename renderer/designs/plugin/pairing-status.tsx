import { Alert, Badge, Progress, Text } from '@mantine/core';
import type { FigmaPluginPairing, FigmaPluginStatus } from '../../core/data/designs/figma-plugin.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { uploadFigures } from './pairing-figures.ts';

const colors: Record<FigmaPluginStatus, string> = {
  ISSUED: 'gray',
  CLAIMED: 'blue',
  UPLOADING: 'violet',
  COMPLETED: 'green',
  PARTIAL: 'orange',
  FAILED: 'red',
  EXPIRED: 'gray',
  REVOKED: 'gray',
};

export function PairingStatus({ pairing }: { pairing: FigmaPluginPairing }) {
  const { t } = useTranslation();
  const { status, batch } = pairing;
  const { share, ...counts } = uploadFigures(pairing);
  return (
    <div className="vostrel-figma-plugin__status" role="status">
      <div className="vostrel-figma-plugin__row">
        <Text fw={600}>{t('figmaPlugin.statusTitle')}</Text>
        <Badge variant="light" color={colors[status]}>
          {t(`figmaPlugin.status.${status}`)}
        </Badge>
      </div>
      {counts.total > 0 && (
        <>
          <Progress value={share} animated={share < 100} aria-label={t('figmaPlugin.statusTitle')} />
          <Text size="sm" className="vostrel-figma-plugin__source">
            {[batch?.fileName, batch?.pageName].filter(Boolean).join(' · ')}
          </Text>
          <Text size="sm">{t('figmaPlugin.progress', counts)}</Text>
        </>
      )}
      {status === 'COMPLETED' && <Alert color="green">{t('figmaPlugin.complete')}</Alert>}
      {status === 'PARTIAL' && <Alert color="orange">{t('figmaPlugin.partial')}</Alert>}
    </div>
  );
}
