import { Badge, Button, Group, Text } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ProjectInvitation } from '../../core/data/projects/project-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useSecondsUntil } from './use-seconds-until.ts';

type Props = {
  invitation: ProjectInvitation;
  resend: { disabled: boolean; loading: boolean; start: () => void };
  cancel: { disabled: boolean; start: () => void };
};

const resendPauseMs = 60_000;
const roleNames = {
  VIEWER: 'desktopInvite.roleViewer',
  EDITOR: 'desktopInvite.roleQA',
  ADMIN: 'desktopInvite.roleAdmin',
} as const;
const deliveries: Record<string, { key: MessageKey; color: string }> = {
  SENT: { key: 'desktopInvite.statusSent', color: 'green' },
  FAILED: { key: 'desktopInvite.statusFailed', color: 'red' },
};
const undelivered = { key: 'desktopInvite.statusPending', color: 'gray' } as const;

export function PendingInvitation({ invitation, resend, cancel }: Props) {
  const { t, language } = useTranslation();
  const delivery = deliveries[invitation.deliveryStatus] ?? undelivered;
  const deliveredAt = Date.parse(invitation.lastDeliveredAt ?? invitation.updatedAt);
  const pause = useSecondsUntil(deliveredAt + resendPauseMs);
  const resendText =
    pause > 0 ? t('desktopInvite.resendCooldown', { seconds: pause }) : t('desktopInvite.resend');
  const date = new Date(invitation.expiresAt).toLocaleDateString(language);
  return (
    <div className="vostrel-project-invitations__row">
      <div className="vostrel-project-invitations__person">
        <Text size="sm" fw={500} truncate title={invitation.email}>
          {invitation.email}
        </Text>
        <Group gap={6}>
          <Badge variant="light" size="sm" color="gray">
            {t(roleNames[invitation.role] ?? roleNames.VIEWER)}
          </Badge>
          <Badge variant="light" size="sm" color={delivery.color}>
            {t(delivery.key)}
          </Badge>
          <Text size="xs" c="dimmed">
            {t('desktopInvite.expiresAt', { date })}
          </Text>
        </Group>
        {invitation.lastDeliveryError && (
          <Text size="xs" c="red">
            {invitation.lastDeliveryError}
          </Text>
        )}
      </div>
      <Group gap={4} wrap="nowrap" ml="auto">
        <Button
          variant="default"
          size="compact-xs"
          loading={resend.loading}
          disabled={resend.disabled || pause > 0}
          aria-label={`${resendText}: ${invitation.email}`}
          onClick={resend.start}
        >
          {resendText}
        </Button>
        <Button
          variant="subtle"
          color="red"
          size="compact-xs"
          disabled={cancel.disabled}
          aria-label={`${t('desktopInvite.cancel')}: ${invitation.email}`}
          onClick={cancel.start}
        >
          {t('desktopInvite.cancel')}
        </Button>
      </Group>
    </div>
  );
}
