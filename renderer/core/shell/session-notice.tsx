import { Alert } from '@mantine/core';
import { IconAlertCircle, IconCircleCheck } from '@tabler/icons-react';
import { useTranslation } from '../language/use-translation.ts';
import type { SessionFeedback } from '../session/session-keeper.ts';

type Props = {
  feedback: SessionFeedback;
  className: string;
  /** Absent where the notice goes with the next sign-in. */
  onClose?: () => void;
};

/** How the last sign-in, sign-out or removal of local data ended, where that is worth a word. */
export function SessionNotice({ feedback, className, onClose }: Props) {
  const { t } = useTranslation();
  const isSuccess = feedback === 'cleaned';
  const Icon = isSuccess ? IconCircleCheck : IconAlertCircle;
  return (
    <Alert
      className={className}
      color={isSuccess ? 'green' : 'red'}
      icon={<Icon aria-hidden />}
      withCloseButton={onClose !== undefined}
      closeButtonLabel={t('common.close')}
      onClose={onClose}
    >
      {t(`desktopAgent.${feedback}`)}
    </Alert>
  );
}
