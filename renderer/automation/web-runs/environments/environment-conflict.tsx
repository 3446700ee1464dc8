import { FailureAlert } from '../../../core/controls/states/failure-alert.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';

type Props = { isReloading: boolean; reload: () => void };

/** Somebody else has changed the environment meanwhile: nothing can be written over that. */
export function EnvironmentConflict({ isReloading, reload }: Props) {
  const { t } = useTranslation();
  return (
    <FailureAlert
      color="yellow"
      action={t('webExecution.reloadEnvironment')}
      isBusy={isReloading}
      onAction={reload}
    >
      {t('webExecution.environmentConflict')}
    </FailureAlert>
  );
}
