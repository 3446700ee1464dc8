import { Badge, Button, Text } from '@mantine/core';
import { useId, useState } from 'react';
import type { AiTraceEntry } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { DISCOVERY_ERRORS } from '../../../../shared/contracts/discovery/discovery-errors.ts';
import { useCopy } from '../../../core/controls/use-copy.ts';
import { formatTimeOfDay } from '../../../core/language/format-moment.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { writtenLanguage } from '../../../core/language/written-language.ts';
import type { AiTraceGroup } from './group-trace-events.ts';
import { TraceContent } from './trace-content.tsx';

const block = 'vostrel-app-discovery-feed';
const kindColors = { ERROR: 'orange', RESPONSE: 'teal', REQUEST: 'violet' };

type Props = { entry: AiTraceGroup; onExpand?: () => void };

/** What went to the AI, or what came back. */
export function DiscoveryTraceEntry({ entry, onExpand }: Props) {
  const { t, language } = useTranslation();
  const { event, retryCount } = entry;
  const [selected, setSelected] = useState(event);
  const { payload } = selected;
  const facts = [
    payload.selectedModel,
    t('appDiscovery.trace.attempt', { attempt: payload.attempt }),
    t('appDiscovery.trace.epoch', { epoch: event.executionEpoch }),
  ];
  return (
    <li className={`${block}__item`} data-kind={payload.kind}>
      <div className={`${block}__badges`}>
        <Badge variant="light" size="sm" color={kindColors[payload.kind]}>
          {t(`appDiscovery.trace.${payload.kind}`)}
        </Badge>
        {retryCount > 0 && (
          <Badge variant="light" size="sm" color="orange">
            {t('appDiscovery.trace.retryCount', { count: retryCount })}
          </Badge>
        )}
        <Badge variant="default" size="sm">
          {t(`appDiscovery.trace.${payload.purpose}`)}
        </Badge>
        <Text size="xs" c="dimmed" component="time" dateTime={payload.recordedAt}>
          {formatTimeOfDay(language, payload.recordedAt)}
        </Text>
      </div>
      <Text size="xs" c="dimmed">
        {facts.join(' · ')}
      </Text>
      {payload.kind === 'RESPONSE' && <Proposal payload={payload} />}
      {payload.kind === 'ERROR' ? (
        <Text size="sm">
          {t(DISCOVERY_ERRORS[payload.code])}{' '}
          {t(payload.retrying ? 'appDiscovery.trace.retrying' : 'appDiscovery.trace.noRetry')}
        </Text>
      ) : (
        <TraceBody entry={entry} payload={payload} onSelect={setSelected} onExpand={onExpand} />
      )}
    </li>
  );
}

/** What the AI wants to do next, and why. */
function Proposal({ payload }: { payload: Extract<AiTraceEntry, { kind: 'RESPONSE' }> }) {
  const { t } = useTranslation();
  const { rationale, decisionKind, actionType } = payload;
  return (
    <>
      {rationale && (
        <div className={`${block}__rationale`}>
          <Text size="xs" c="dimmed">
            {t('appDiscovery.trace.rationale')}
          </Text>
          <Text size="sm" lang={writtenLanguage(rationale)}>
            {rationale}
          </Text>
        </div>
      )}
      {decisionKind && (
        <div>
          <Text size="sm">
            {t('appDiscovery.trace.proposed')}: <b>{t(`appDiscovery.trace.${actionType ?? decisionKind}`)}</b>
          </Text>
          <Text size="xs" c="dimmed">
            {t('appDiscovery.trace.notExecuted')}
          </Text>
        </div>
      )}
    </>
  );
}

type BodyProps = Props & {
  payload: Exclude<AiTraceEntry, { kind: 'ERROR' }>;
  onSelect: (request: AiTraceGroup['event']) => void;
};

function TraceBody({ entry, payload, onSelect, onExpand }: BodyProps) {
  const { t, language } = useTranslation();
  const name = [
    t(`appDiscovery.trace.${payload.kind}`),
    t(`appDiscovery.trace.${payload.purpose}`),
    formatTimeOfDay(language, payload.recordedAt),
  ].join(' · ');
  const [isOpen, setIsOpen] = useState(false);
  const { isCopied, failure, copy, forget } = useCopy(1500);
  const id = useId();
  return (
    <>
      <div className={`${block}__actions`}>
        <Button
          variant="subtle"
          size="compact-xs"
          aria-expanded={isOpen}
          aria-controls={id}
          aria-label={`${t(isOpen ? 'appDiscovery.trace.hide' : 'appDiscovery.trace.show')}: ${name}`}
          onClick={() => {
            if (!isOpen) onExpand?.();
            setIsOpen(!isOpen);
          }}
        >
          {t(isOpen ? 'appDiscovery.trace.hide' : 'appDiscovery.trace.show')}
        </Button>
        <Button
          variant="subtle"
          color="gray"
          size="compact-xs"
          aria-label={`${t(isCopied ? 'appDiscovery.trace.copied' : 'appDiscovery.trace.copy')}: ${name}`}
          onClick={() => copy(payload.body)}
        >
          {t(isCopied ? 'appDiscovery.trace.copied' : 'appDiscovery.trace.copy')}
        </Button>
      </div>
      {Boolean(failure) && (
        <Text size="xs" c="red" role="alert">
          {t('appDiscovery.trace.copyFailed')}
        </Text>
      )}
      <div id={id} hidden={!isOpen}>
        {isOpen && (
          <TraceContent
            entry={entry}
            payload={payload}
            onSelect={(request) => {
              forget();
              onSelect(request);
            }}
          />
        )}
      </div>
    </>
  );
}
