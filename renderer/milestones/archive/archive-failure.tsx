import type { UseQueryResult } from '@tanstack/react-query';
import { FailureAlert } from '../../core/controls/states/failure-alert.tsx';
import { accessRefusal } from '../../core/data/designs/flow-chart-snapshots.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  query: Pick<UseQueryResult<unknown, unknown>, 'error' | 'isFetching' | 'refetch'>;
  /** Offered in place of another attempt when none can help. */
  wayOut: { label: string; onLeave: () => void };
};

/** Says why a part of an archive can't be shown. */
export function ArchiveFailure({ query, wayOut }: Props) {
  const { t } = useTranslation();
  const refusal = accessRefusal(query.error);
  return (
    <FailureAlert
      title={t('common.error')}
      action={refusal ? wayOut.label : t('common.retry')}
      onAction={refusal ? wayOut.onLeave : () => void query.refetch()}
      isBusy={!refusal && query.isFetching}
    >
      {t(`milestones.archive.${refusal ?? 'loadError'}`)}
    </FailureAlert>
  );
}
