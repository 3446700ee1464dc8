/*
 * Draws one file of an attempt with its size, its times and the buttons to open it. It fetches
 * nothing itself: a click passes 'preview' or 'download' to `onOpen`, and the caller does the
 * rest. A file that is no longer available keeps its card, which then gives the reason and has its
 * buttons disabled. Only screenshots have a preview.
 */
import { Button, Card, Group, Text } from '@mantine/core';
import { type EvidenceItem, isEvidenceAvailable } from '../../core/data/mobile-runs/evidence-records.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { EvidenceUse } from './check-evidence-file.ts';
import { evidenceLabelKey } from './evidence-kinds.ts';

type Props = {
  item: EvidenceItem;
  /** Off while another file is fetched, or the list may be out of date. */
  canOpen: boolean;
  onOpen: (use: EvidenceUse) => void;
};

export function EvidenceCard({ item, canOpen, onOpen }: Props) {
  const { t, language } = useTranslation();
  const { kind, availability, fileSizeBytes, createdAt, expiresAt } = item;
  // Asked again on each render, so a file that expires on screen is locked the next time the list
  // renders.
  const isAvailable = isEvidenceAvailable(item);
  // A missing time and one that can't be parsed both read as unknown, and neither reaches the
  // formatter.
  const moment = (time: string | null | undefined) =>
    time && !Number.isNaN(Date.parse(time)) ? formatMoment(language, time) : t('mobileEvidence.unknown');
  // 1536 bytes become '1.5 KiB'. A missing size and a size of 0 both read as unknown.
  const size = fileSizeBytes ? `${(fileSizeBytes / 1024).toFixed(1)} KiB` : t('mobileEvidence.unknown');
  // Goes into the buttons' accessible names, because their visible texts are the same on every
  // card.
  const name = `${t(evidenceLabelKey(item))} · ${moment(createdAt)}`;
  return (
    <Card component="li" withBorder padding="sm" className="vostrel-mobile-evidence__item">
      <Text size="sm" fw={600}>
        {t(evidenceLabelKey(item))} · {size}
      </Text>
      <Text size="xs" c="dimmed">
        {t('mobileEvidence.created')}: {moment(createdAt)}
      </Text>
      <Text size="xs" c="dimmed">
        {t('mobileEvidence.expires')}: {moment(expiresAt)}
      </Text>
      {!isAvailable && (
        <Text size="xs">
          {t(availability === 'UNVERIFIED' ? 'mobileEvidence.unverified' : 'mobileEvidence.expired')}
        </Text>
      )}
      <Group gap="xs" mt="xs">
        {kind === 'SCREENSHOT' && (
          <Button
            size="xs"
            variant="light"
            aria-label={`${t('mobileEvidence.preview')}: ${name}`}
            disabled={!canOpen || !isAvailable}
            onClick={() => onOpen('preview')}
          >
            {t('mobileEvidence.preview')}
          </Button>
        )}
        <Button
          size="xs"
          variant="default"
          aria-label={`${t('mobileEvidence.download')}: ${name}`}
          disabled={!canOpen || !isAvailable}
          onClick={() => onOpen('download')}
        >
          {t('mobileEvidence.download')}
        </Button>
      </Group>
    </Card>
  );
}
