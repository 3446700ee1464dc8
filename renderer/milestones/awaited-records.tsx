import { Button, Stack, Title } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import type { MessageKey } from '../../shared/catalogs/catalogs.ts';
import { WorkspaceStateView } from '../core/controls/states/workspace-state-view.tsx';
import { isNotFound } from '../core/errors/is-not-found.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  /** All that the page needs; a query that depends on another one is disabled until that has answered. */
  queries: readonly UseQueryResult<unknown, unknown>[];
  /** The records are there but don't belong together, as an address may name any of them. */
  isMisplaced: boolean;
  notFound: MessageKey;
  onLeave: () => void;
};

/** Stands in the place of a page until all that it is about is there, and says what is wrong. */
export function AwaitedRecords({ queries, isMisplaced, notFound, onLeave }: Props) {
  const { t } = useTranslation();
  const failure = queries.find(({ data, failureReason }) => failureReason && !data)?.failureReason;
  if (isMisplaced || isNotFound(failure))
    return (
      <Stack align="center" p="xl">
        <Title order={2} size="h4">
          {t(notFound)}
        </Title>
        <Button variant="default" onClick={onLeave}>
          {t('common.back')}
        </Button>
      </Stack>
    );
  const retry = () => {
    for (const query of queries) if (query.isEnabled) void query.refetch();
  };
  return (
    <Stack align="center" p="xl">
      <WorkspaceStateView
        loading={!failure}
        error={failure}
        message="common.error"
        retry={retry}
        isRetrying={queries.some((query) => query.isFetching)}
      />
    </Stack>
  );
}
