import type { UseQueryResult } from '@tanstack/react-query';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { isWorkspaceCapacityError } from '../../data/designs/mapping.ts';
import { useTranslation } from '../../language/use-translation.ts';
import { FailureAlert } from './failure-alert.tsx';

type Props = {
  /** All that the screen needs of its project. */
  queries: readonly Pick<UseQueryResult<unknown, unknown>, 'error' | 'isFetching' | 'refetch'>[];
  fallbackMessageKey: MessageKey;
};

/**
 * Takes the place of a screen whose project could not be read, perhaps because it holds more than can be listed at
 * once.
 */
export function CapacityErrorPanel({ queries, fallbackMessageKey }: Props) {
  const { t } = useTranslation();
  const isTooLarge = queries.some(({ error }) => isWorkspaceCapacityError(error));
  return (
    <FailureAlert
      color="orange"
      title={t('common.error')}
      action={t('common.retry')}
      onAction={() => {
        for (const { refetch } of queries) void refetch();
      }}
      isBusy={queries.some(({ isFetching }) => isFetching)}
    >
      {t(isTooLarge ? 'api.error.workspace.capacity' : fallbackMessageKey)}
    </FailureAlert>
  );
}
