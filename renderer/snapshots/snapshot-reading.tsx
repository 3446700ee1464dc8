import { Skeleton, Stack } from '@mantine/core';
import type { UseQueryResult } from '@tanstack/react-query';
import type { MessageKey } from '../../shared/catalogs/catalogs.ts';
import { FailureAlert } from '../core/controls/states/failure-alert.tsx';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = {
  query: Pick<UseQueryResult<unknown, unknown>, 'failureReason' | 'error' | 'isFetching' | 'refetch'>;
  failure: MessageKey;
  /** The height of each placeholder, in pixels. */
  heights?: readonly number[];
};

/** Shows placeholders while something saved is being read, and the failure from the first failed attempt on. */
export function SnapshotReading({ query, failure, heights = [32, 120, 120] }: Props) {
  const { t } = useTranslation();
  if (query.failureReason || query.error) {
    return (
      <FailureAlert
        title={t('common.error')}
        action={t('common.retry')}
        onAction={() => void query.refetch()}
        isBusy={query.isFetching}
      >
        {t(failure)}
      </FailureAlert>
    );
  }
  return (
    <Stack role="status" aria-busy="true" aria-label={t('common.loading')}>
      {heights.map((height, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders never change their order.
        <Skeleton key={index} height={height} radius="md" />
      ))}
    </Stack>
  );
}
