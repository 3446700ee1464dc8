import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useFadingDialog } from './use-fading-dialog.ts';
import { WayOn } from './way-on.tsx';

type Props = {
  runner: { name: string };
  onOpenRunner: () => void;
  onClose: () => void;
};

/** Stands in for the batch of a runner that tests a site: those tests are started from its test cases. */
export function WebRunnerDialog({ runner, onOpenRunner, onClose }: Props) {
  const { t } = useTranslation();
  const { close, dialog } = useFadingDialog(onClose);
  return (
    <AppModal {...dialog} title={t('runnerBatch.title', { name: runner.name })}>
      <WayOn
        reason={t('runnerBatch.web')}
        label={t('runnerBatch.openRunner')}
        onOpen={onOpenRunner}
        onCancel={close}
      />
    </AppModal>
  );
}
