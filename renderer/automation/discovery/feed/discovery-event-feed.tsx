import { Button, Loader, Text, Title } from '@mantine/core';
import { useDeferredValue, useId, useMemo, useState } from 'react';
import type { AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { useAnnouncement } from '../../../core/controls/news/use-announcement.ts';
import { mostEvents } from '../../../core/data/discovery/use-discovery-ai-traces.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { statusOf } from '../../../core/transport/request-failure.ts';
import { isWorkingPhase } from '../live-discovery.ts';
import './feed.css';
import { FeedControls } from './feed-controls.tsx';
import { FeedEntry } from './feed-entry.tsx';
import { type FeedFilter, isInView, isWanted, listFeedItems } from './feed-items.ts';
import { useFollowing } from './use-following.ts';

type Props = {
  /** The requests to the AI and its replies, as the service has recorded them. */
  events: AiTraceEvent[];
  /** The other requests that this computer has recorded. */
  diagnostics?: DiscoveryDiagnostic[];
  phase: DiscoveryState['phase'];
  loading: boolean;
  fetching: boolean;
  /** Whether only the latest events are left. */
  isCut?: boolean;
  /** Why no more events could be read. */
  error: unknown;
  onRetry: () => void;
  className?: string;
};

const block = 'vostrel-app-discovery-feed';
const nothing: DiscoveryDiagnostic[] = [];

/** What the AI sees and decides during an exploration, and every request that it takes. */
export function DiscoveryEventFeed({
  events,
  diagnostics = nothing,
  phase,
  className = '',
  isCut = false,
  ...reading
}: Props) {
  const { t } = useTranslation();
  const [filter, setFilter] = useState<FeedFilter>({ view: 'MAIN', kind: 'ALL', search: '' });
  const shownFilter = useDeferredValue(filter);
  const items = useMemo(() => listFeedItems(events, diagnostics), [events, diagnostics]);
  // Counted within the chosen view, as most records are requests that only some views show.
  const viewed = useMemo(
    () => items.filter((item) => isInView(item, shownFilter.view)),
    [items, shownFilter.view],
  );
  const visible = useMemo(() => viewed.filter((item) => isWanted(item, shownFilter)), [viewed, shownFilter]);
  const { viewport, isFollowing, setIsFollowing, stopFollowing, onScroll } = useFollowing(
    visible.length > 0 ? `${visible.at(-1)?.id} ${events.at(-1)?.eventId}` : '',
  );
  const count = t('appDiscovery.logView.count', { visible: visible.length, total: viewed.length });
  // What a search finds is news; that records arrive each second is not.
  const [found, setFound] = useState({ filter: shownFilter, count: '' });
  if (found.filter !== shownFilter) setFound({ filter: shownFilter, count });
  useAnnouncement(found.count);
  const titleId = useId();
  const isWorking = isWorkingPhase(phase);

  const emptyText = () => {
    if (reading.loading) return t('appDiscovery.trace.loading');
    if (items.length > 0) return t('appDiscovery.trace.noMatch');
    return t(isWorking ? 'appDiscovery.trace.empty' : 'appDiscovery.trace.finishedEmpty');
  };

  return (
    <section className={`${block} ${className}`.trimEnd()} aria-labelledby={titleId}>
      <div className={`${block}__heading`}>
        <Title order={3} size="h5" id={titleId}>
          {t('appDiscovery.trace.title')}
        </Title>
        {isWorking && !reading.error && (
          <span className={`${block}__live`}>
            <Loader size={12} aria-hidden />
            {t('appDiscovery.trace.live')}
          </span>
        )}
        <Text size="xs" c="dimmed" className={`${block}__count`}>
          {count}
        </Text>
      </div>
      <FeedControls
        filter={filter}
        onFilter={(change) => {
          setFilter({ ...filter, ...change });
          if (!change.view) stopFollowing();
        }}
        isFollowing={isFollowing}
        onFollow={setIsFollowing}
      />
      <section
        ref={viewport}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it.
        tabIndex={0}
        aria-label={t('appDiscovery.trace.title')}
        className={`${block}__viewport`}
        onScroll={onScroll}
      >
        {Boolean(reading.error) && <FeedFailure {...reading} />}
        {isCut && (
          <Text size="xs" c="dimmed">
            {t('appDiscovery.trace.latest', { count: mostEvents })}
          </Text>
        )}
        {visible.length > 0 ? (
          <ol className={`${block}__timeline`}>
            {visible.map((item) => (
              <FeedEntry key={item.id} item={item} onExpand={stopFollowing} />
            ))}
          </ol>
        ) : (
          <Text size="sm" c="dimmed" className={`${block}__empty`}>
            {emptyText()}
          </Text>
        )}
      </section>
      <div>
        <Text size="xs" c="dimmed">
          {t('appDiscovery.trace.help')}
        </Text>
        <Text size="xs" c="dimmed">
          {t('appDiscovery.diagnostic.help')}
        </Text>
      </div>
    </section>
  );
}

function FeedFailure({ error, fetching, onRetry }: Pick<Props, 'error' | 'fetching' | 'onRetry'>) {
  const { t } = useTranslation();
  const status = statusOf(error);
  const isForbidden =
    status === 403 || (error instanceof DiscoveryContractError && error.code === 'FORBIDDEN');
  const reason = isForbidden ? 'forbidden' : status === 404 ? 'unsupported' : 'error';
  return (
    <div role="alert" className={`${block}__failure`}>
      <Text size="sm">{t(`appDiscovery.trace.${reason}`)}</Text>
      {!isForbidden && (
        <Button variant="default" size="xs" loading={fetching} onClick={onRetry}>
          {t('appDiscovery.trace.retry')}
        </Button>
      )}
    </div>
  );
}
