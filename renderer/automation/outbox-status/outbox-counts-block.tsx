/*
 * Renders one block of outbox counts, either for the account or for a run; the kind selects both
 * the class names and the title. The pending totals are shown as they come and then split into
 * badges for what waits, what is retrying and what is quarantined. The last two badges appear only
 * above zero.
 */
import { Badge, Group, Text } from '@mantine/core';
import type { OutboxCounts } from '../../../shared/contracts/mobile-runs/outbox-status.ts';
import { formatMoment } from '../../core/language/format-moment.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

/**
 * For example, part('run-title') gives vostrel-local-outbox-status__run-title, so a new kind needs
 * its own class names in the stylesheet and its own title message.
 */
const part = (name: string) => `vostrel-local-outbox-status__${name}`;

type Props = { kind: 'account' | 'run'; counts: OutboxCounts };

export function OutboxCountsBlock({ kind, counts }: Props) {
  const { t, language } = useTranslation();
  const { pendingEvents, pendingArtifacts, oldestPendingAt } = counts;
  const retrying = counts.retryingEvents + counts.retryingArtifacts;
  const quarantined = counts.quarantinedEvents + counts.quarantinedArtifacts;
  // The pending totals include what is retrying or quarantined, so both are taken off to count
  // nothing twice. With 6 events and 2 artifacts pending, 1 retrying and 2 quarantined, 5 are
  // waiting.
  const waiting = pendingEvents + pendingArtifacts - retrying - quarantined;
  return (
    <div className={part(kind)}>
      <Text size="sm" fw={600} className={part(`${kind}-title`)}>
        {t(`localOutbox.${kind}`)}
      </Text>
      <Text size="sm" className={part(`${kind}-counts`)}>
        {t('localOutbox.counts', { events: String(pendingEvents), artifacts: String(pendingArtifacts) })}
      </Text>
      <Group gap="xs">
        <Badge variant="light" color="gray" className={part(`${kind}-waiting`)}>
          {t('localOutbox.waiting', { count: String(waiting) })}
        </Badge>
        {retrying > 0 && (
          <Badge variant="light" className={part(`${kind}-retrying`)}>
            {t('localOutbox.retrying', { count: String(retrying) })}
          </Badge>
        )}
        {quarantined > 0 && (
          <Badge variant="light" color="orange" className={part(`${kind}-quarantined`)}>
            {t('localOutbox.quarantined', { count: String(quarantined) })}
          </Badge>
        )}
      </Group>
      {oldestPendingAt && (
        <Text size="xs" c="dimmed" className={part(`${kind}-oldest`)}>
          {t('localOutbox.oldest', { time: formatMoment(language, oldestPendingAt) })}
        </Text>
      )}
    </div>
  );
}
