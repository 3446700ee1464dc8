/*
 * Asks for confirmation before an invitation is revoked and tells the outcome in a notification.
 * Success closes the dialog through the caller; after a failure it stays open, so the user can try
 * again or leave.
 */
import { Button, Group, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import type { useProjectInvitations } from '../../core/data/projects/project-invitations.ts';
import type { ProjectInvitation } from '../../core/data/projects/project-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { notifyInvitationFailure } from './notify-invitation-failure.ts';

type Props = {
  /** The dialog is open while this is set. */
  invitation: ProjectInvitation | undefined;
  /**
   * The mutation belongs to the caller; the dialog runs it and shows its pending state on the red
   * button.
   */
  revocation: ReturnType<typeof useProjectInvitations>['revokeInvitation'];
  onClose: () => void;
};

export function CancelInvitationDialog({ invitation, revocation, onClose }: Props) {
  const { t } = useTranslation();
  const revoke = async () => {
    // The caller closes the dialog by clearing the invitation, and then there is no id to revoke.
    if (!invitation) return;
    const title = t('desktopInvite.cancel');
    try {
      await revocation.mutateAsync(invitation.id);
      notifications.show({ title, message: t('desktopInvite.cancelSuccess'), color: 'green' });
      // Reached only when the revocation has succeeded, as a rejection jumps to the catch block.
      // The caller has to clear `invitation` in answer, or the dialog stays open.
      onClose();
    } catch (error) {
      notifyInvitationFailure(title, error);
    }
  };
  return (
    <AppModal
      opened={invitation !== undefined}
      onClose={onClose}
      title={t('desktopInvite.cancelConfirmTitle')}
    >
      <Text size="sm">{t('desktopInvite.cancelConfirmMessage', { email: invitation?.email ?? '' })}</Text>
      <Group justify="flex-end" gap="xs" mt="lg">
        <Button variant="default" onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button color="red" loading={revocation.isPending} onClick={revoke}>
          {t('desktopInvite.cancel')}
        </Button>
      </Group>
    </AppModal>
  );
}
