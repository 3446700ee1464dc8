import { Group, Loader, Text } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  query: UseQueryResult<unknown, unknown>;
  isComplete: boolean;
  foundCount: number;
  total: number;
};

/** Says how far a search is, and what it has found. */
export function SearchProgress({ query, isComplete, foundCount, total }: Props) {
  const { t } = useTranslation();
  const result = t('testRunners.foundCount', { count: foundCount });
  useAnnouncement(isComplete ? (foundCount > 0 ? result : t('milestones.noSearchResults')) : undefined);
  if (isComplete)
    return foundCount > 0 ? (
      <Text size="sm" c="dimmed">
        {result}
      </Text>
    ) : null;
  if (query.error) return <QueryStateView query={query} message="common.error" centered={false} />;
  return (
    <Group gap="xs">
      <Loader size="xs" aria-hidden />
      <Text size="sm" c="dimmed">
        {t('testRunners.searching', { total })}
      </Text>
    </Group>
  );
}
