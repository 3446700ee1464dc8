/*
 * Draws the line above the rows during a search: a loader while it runs, the error if it fails, or
 * the number found once it is complete. The same outcome goes to useSearchNews.
 */
import { Group, Loader, Text } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import { useSearchNews } from '../../core/controls/news/use-search-news.ts';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  query: UseQueryResult<unknown, unknown>;
  isComplete: boolean;
  foundCount: number;
  /** How many are searched, where that is known. */
  total: number | undefined;
};

/** Says how far a search is, and what it has found. */
export function SearchProgress({ query, isComplete, foundCount, total }: Props) {
  const { t } = useTranslation();
  const result = t('testRunners.foundCount', { count: foundCount });
  // Gets undefined until the search is complete, so a passing count isn't passed on as final. It
  // stands above the returns because React needs its hooks called in the same order each time.
  useSearchNews(isComplete ? foundCount : undefined, result, t('milestones.noSearchResults'));
  // Zero draws nothing, as the table shows its own message then.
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
        {total === undefined ? t('common.loading') : t('testRunners.searching', { total })}
      </Text>
    </Group>
  );
}
