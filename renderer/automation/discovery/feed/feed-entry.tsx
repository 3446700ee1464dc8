import { Badge } from '@mantine/core';
import { memo } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { DiscoveryDiagnosticEvent } from './discovery-diagnostic-event.tsx';
import { DiscoveryTraceEntry } from './discovery-trace-entry.tsx';
import { categoryOf, type FeedItem } from './feed-items.ts';

type Props = {
  item: FeedItem;
  /** Called when the user opens the entry. */
  onExpand: () => void;
};

const kindKeys = {
  REQUEST: 'appDiscovery.diagnostic.started',
  RESPONSE: 'appDiscovery.diagnostic.finished',
  ERROR: 'appDiscovery.trace.ERROR',
} as const;
const colors = { REQUEST: 'violet', RESPONSE: 'teal', ERROR: 'red' };

/** Records never change, but a request gains repetitions. */
const isSame = ({ item: before }: Props, { item }: Props) =>
  before.id === item.id &&
  before.group?.requests.length === item.group?.requests.length &&
  before.group?.retryErrors.length === item.group?.retryErrors.length;

/** One record of the feed. There are hundreds, so each is drawn again only when it has grown. */
export const FeedEntry = memo(function FeedEntry({ item, onExpand }: Props) {
  const { t } = useTranslation();
  const { group, diagnostic, kind } = item;
  if (group) return <DiscoveryTraceEntry entry={group} onExpand={onExpand} />;
  return (
    <li className="vostrel-app-discovery-feed__item" data-kind={kind}>
      <div className="vostrel-app-discovery-feed__badges">
        <Badge variant="light" size="sm" color={colors[kind]}>
          {t(kindKeys[kind])}
        </Badge>
        <Badge variant="default" size="sm">
          {t(`appDiscovery.logView.${categoryOf(item)}`)}
        </Badge>
      </div>
      <DiscoveryDiagnosticEvent event={diagnostic} />
    </li>
  );
}, isSame);
