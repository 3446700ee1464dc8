import { Badge, Code, Text, Title } from '@mantine/core';
import type { WebRunEventRecord } from '../../../../shared/contracts/web-runs/web-run.ts';
import { formatTimeOfDay } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';

/** What a run has reported lately, the latest last. */
export function RunEvents({ events }: { events: WebRunEventRecord[] }) {
  const { t, language } = useTranslation();
  return (
    <section className="vostrel-web-run-monitor__events">
      <Title order={3} size="h4">
        {t('webExecution.events')}
      </Title>
      <ol className="vostrel-web-run-monitor__event-list">
        {events.map(({ event, occurredAt, recovered }) => (
          <li key={event.sequence} className="vostrel-web-run-monitor__line">
            <Text size="sm" c="dimmed">
              #{event.sequence}
            </Text>
            <Text size="sm">{t(`webExecution.event.${event.type}`)}</Text>
            <Text size="sm" c="dimmed">
              {formatTimeOfDay(language, occurredAt)}
            </Text>
            {recovered && <Badge variant="light">{t('webExecution.recovered')}</Badge>}
            {event.type === 'EVIDENCE_STATE' && event.payload.status === 'FAILED' && (
              <Code>{event.payload.errorCode}</Code>
            )}
          </li>
        ))}
      </ol>
    </section>
  );
}
