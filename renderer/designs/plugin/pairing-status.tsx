/*
 * Shows how far a pairing has come: its status as a badge, the progress once files are counted,
 * and a closing message for a full or partial success. The same outcome, or else the status, is
 * passed on as an announcement.
 */
import { Alert, Badge, Progress, Text } from '@mantine/core';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import type { FigmaPluginPairing, FigmaPluginStatus } from '../../core/data/designs/figma-plugin.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { uploadFigures } from './pairing-figures.ts';

/**
 * The Record type demands a colour for each status, so a new status without one fails the type
 * check.
 */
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
  // The share is only for the bar; the three counts go to the translated text as its values.
  const { share, ...counts } = uploadFigures(pairing);
  // This is false for other statuses, which then get no alert and are announced by their status
  // text.
  const outcome =
    (status === 'COMPLETED' && t('figmaPlugin.complete')) ||
    (status === 'PARTIAL' && t('figmaPlugin.partial'));
  // The numbers of files would be read every moment.
  useAnnouncement(outcome || t(`figmaPlugin.status.${status}`));
  return (
    <div className="vostrel-figma-plugin__status">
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
      {outcome && <Alert color={status === 'COMPLETED' ? 'green' : 'orange'}>{outcome}</Alert>}
    </div>
  );
}
