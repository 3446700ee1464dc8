import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { FailureAlert } from '../../core/controls/failure-alert.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = {
  /** The project holds more than the service lists at once. */
  capacityError: boolean;
  fallbackMessageKey: MessageKey;
  isFetching: boolean;
  onRetry: () => void;
};

/** Stands in front of a screen whose project could not be read. */
export function CapacityErrorPanel({ capacityError, fallbackMessageKey, isFetching, onRetry }: Props) {
  const { t } = useTranslation();
  return (
    <FailureAlert
      color="orange"
      title={t('common.error')}
      action={t('common.retry')}
      onAction={onRetry}
      isBusy={isFetching}
    >
      {t(capacityError ? 'api.error.workspace.capacity' : fallbackMessageKey)}
    </FailureAlert>
  );
}
