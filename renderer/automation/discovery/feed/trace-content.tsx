import { Select, Text } from '@mantine/core';
import { useMemo } from 'react';
import type { AiTraceEntry } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import { formatJsonText } from '../../../core/data/discovery/diagnostics.ts';
import { selectClasses } from '../../../core/forms/field-classes.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { AiTraceGroup, TraceRequest } from './group-trace-events.ts';

type Props = {
  entry: AiTraceGroup;
  payload: Exclude<AiTraceEntry, { kind: 'ERROR' }>;
  onSelect: (request: TraceRequest) => void;
};

const block = 'vostrel-app-discovery-feed';

/** The full text of a request to the AI or of its reply, and notes on what was left out. */
export function TraceContent({ entry, payload, onSelect }: Props) {
  const { t } = useTranslation();
  const { requests, retryErrors } = entry;
  const body = useMemo(() => formatJsonText(payload.body), [payload.body]);
  const notes = [
    ...retryErrors
      .filter((error) => error.payload.attempt === payload.attempt)
      .map((error) => t(DISCOVERY_ERRORS[error.payload.code])),
    `${t('appDiscovery.trace.requestId')}: ${payload.requestRef}`,
    payload.redacted && t('appDiscovery.trace.redacted'),
    payload.truncated && t('appDiscovery.trace.truncated'),
    payload.kind === 'REQUEST' &&
      payload.omittedImages > 0 &&
      t('appDiscovery.trace.images', { count: payload.omittedImages }),
    payload.kind === 'RESPONSE' &&
      payload.actualModel !== payload.selectedModel &&
      `${t('appDiscovery.trace.actualModel')}: ${payload.actualModel}`,
  ].filter((note) => note !== false);

  const describeRequest = ({ payload: { attempt } }: TraceRequest) =>
    attempt === 1
      ? t('appDiscovery.trace.initialRequest')
      : t('appDiscovery.trace.retryCount', { count: attempt - 1 });

  return (
    <div className={`${block}__content`}>
      {requests.length > 1 && (
        <Select
          size="xs"
          classNames={selectClasses(`${block}__field`)}
          label={t('appDiscovery.trace.requestAttempt')}
          allowDeselect={false}
          data={requests.map((request) => ({
            value: String(request.payload.attempt),
            label: describeRequest(request),
          }))}
          value={String(payload.attempt)}
          onChange={(attempt) => {
            const request = requests.find(({ payload }) => String(payload.attempt) === attempt);
            if (request) onSelect(request);
          }}
        />
      )}
      {notes.map((note) => (
        <Text key={note} size="xs" c="dimmed">
          {note}
        </Text>
      ))}
      <pre className={`${block}__body`}>{body}</pre>
    </div>
  );
}
