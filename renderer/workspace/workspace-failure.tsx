import { FailureAlert } from '../core/controls/states/failure-alert.tsx';
import { useTranslation } from '../core/language/use-translation.ts';

type Props = { isTooLarge: boolean; isRetrying: boolean; retry: () => void };

/** Says why the workspace is not shown as it is, and reads it again. */
export function WorkspaceFailure({ isTooLarge, isRetrying, retry }: Props) {
  const { t } = useTranslation();
  return (
    <FailureAlert
      className="vostrel-workspace__failure"
      color="orange"
      title={t('common.error')}
      action={t('common.retry')}
      onAction={retry}
      isBusy={isRetrying}
    >
      {t(isTooLarge ? 'workspace.mappingCapacityNotice' : 'mapping.snapshot.loadError')}
    </FailureAlert>
  );
}
