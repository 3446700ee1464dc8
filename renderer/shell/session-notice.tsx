import { Alert } from '@mantine/core';
import { type Icon, IconAlertCircle, IconCircleCheck, IconInfoCircle } from '@tabler/icons-react';
import { useTranslation } from '../core/language/use-translation.ts';
import type { SessionFeedback } from '../core/session/page-session-keeper.ts';

type Props = {
  feedback: SessionFeedback;
  className: string;
  /** Absent at the login gate, where the notice goes with the next sign-in. */
  onClose?: () => void;
};

/** The feedback that is no failure; all other shows in red. */
const looks: Partial<Record<SessionFeedback, { color: string; Icon: Icon }>> = {
  cleaned: { color: 'green', Icon: IconCircleCheck },
  loginCancelled: { color: 'gray', Icon: IconInfoCircle },
};

/** Says how the last sign-in, sign-out or removal of local data ended, if there is something to tell. */
export function SessionNotice({ feedback, className, onClose }: Props) {
  const { t } = useTranslation();
  const { color, Icon } = looks[feedback] ?? { color: 'red', Icon: IconAlertCircle };
  return (
    <Alert
      role="alert"
      className={className}
      color={color}
      icon={<Icon aria-hidden />}
      withCloseButton={onClose !== undefined}
      closeButtonLabel={t('common.close')}
      onClose={onClose}
    >
      {t(`desktopAgent.${feedback}`)}
    </Alert>
  );
}
