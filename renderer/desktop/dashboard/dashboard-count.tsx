/*
 * Shows one labelled number as a button, with the state of its query below. The caller takes the
 * count out of the query's data beforehand, so this component needs to know nothing about the
 * shape of that data.
 */
import { Text, UnstyledButton } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { formatNumber } from '../../core/language/format-number.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';

type Props = {
  label: string;
  count: number | undefined;
  query: UseQueryResult<unknown>;
  onOpen: () => void;
};

/** A number that leads to what it counts. */
export function DashboardCount({ label, count, query, onOpen }: Props) {
  const isOnline = useOnlineStatus();
  const { t, language } = useTranslation();
  // The dash also replaces a count that is still there when the query has failed, since React
  // Query keeps older data after a failed refetch. Zero is a real count and is shown as a number.
  const shown = count === undefined || query.isError ? '—' : formatNumber(language, count);
  return (
    <div className="vostrel-project-dashboard__count">
      <Text size="sm" c="dimmed">
        {label}
      </Text>
      <UnstyledButton
        className="vostrel-project-dashboard__count-link"
        aria-label={t('desktopDashboard.openCount', { label, count: shown })}
        onClick={onOpen}
      >
        {shown}
      </UnstyledButton>
      <QueryStateView
        className={`vostrel-project-dashboard__count-${query.isPending ? 'loading' : 'failure'}`}
        query={query}
        enabled={isOnline}
        centered={false}
      />
    </div>
  );
}
