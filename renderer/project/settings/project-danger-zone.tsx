/*
 * Offers the transfer and the deletion of a project, each behind a dialog that asks for
 * confirmation. A button sets the question, which opens the matching dialog; its answer starts the
 * request, and success closes the dialog and shows a notice. After a failure the question stays,
 * so the dialog remains open for another try. The requests lock both buttons while they run.
 */
import { Button, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useRef, useState } from 'react';
import { useLostFocus } from '../../core/controls/focus/use-lost-focus.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import type { Project } from '../../core/data/projects/project-records.ts';
import { useDeleteProject, useTransferProjectOwnership } from '../../core/data/projects/projects.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useOneAtATime } from '../../core/forms/use-one-at-a-time.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { OwnershipTransferDialog } from './ownership-transfer-dialog.tsx';
import { ProjectDeleteDialog } from './project-delete-dialog.tsx';

type Props = {
  project: Project;
  /** Another change of the project is on its way. */
  isBusy: boolean;
  /**
   * Called once the service has deleted the project, after the dialog is closed.
   */
  onDeleted: () => void;
};

/** What only the owner may do: transfer the project and delete it. */
export function ProjectDangerZone({ project, isBusy, onDeleted }: Props) {
  const { t } = useTranslation();
  // The members become the candidates for a transfer, without the current owner. Until they have
  // loaded, that list is empty.
  const { members, rights } = useProjectPermission(project.id);
  const deletion = useDeleteProject();
  const transfer = useTransferProjectOwnership(project.id);
  // One value for both dialogs, so they can't be open together. Undefined means that neither is.
  const [question, setQuestion] = useState<'transfer' | 'delete'>();
  // Rights that haven't loaded yet lock the buttons too, because a missing isOwner counts as not
  // being the owner.
  const isLocked = !rights?.isOwner || isBusy || transfer.isPending || deletion.isPending;
  // The paragraph exists once the rights say that the user isn't the owner. After a successful
  // transfer it appears in the same panel and can take the focus that the locked button lost.
  const ownerOnly = useRef<HTMLParagraphElement>(null);
  // The button that opened the transfer can't be pressed any more.
  useLostFocus(transfer.isSuccess && rights?.isOwner === false, () => ownerOnly.current?.focus());
  const close = () => setQuestion(undefined);

  // Shared end of both actions, reached after success alone.
  const finish = (message: 'settings.transfer.success' | 'settings.delete.success') => {
    close();
    notifications.show({ color: 'green', message: t(message) });
  };
  // Wrapped so that a second confirmation during a running transfer doesn't start another one.
  const transferTo = useOneAtATime(async (newOwnerUserId: string) => {
    const handedOver = transfer.mutateAsync({ newOwnerUserId });
    if (await awaitSuccess(handedOver)) finish('settings.transfer.success');
  });
  // The title typed in the dialog goes along with the request as its confirmation.
  const remove = useOneAtATime(async (confirmationTitle: string) => {
    const deleted = deletion.mutateAsync({ id: project.id, payload: { confirmationTitle } });
    // A failed deletion stops here: the dialog stays open and onDeleted isn't called.
    if (!(await awaitSuccess(deleted))) return;
    finish('settings.delete.success');
    onDeleted();
  });

  return (
    <SettingsSection title={t('settings.danger.title')} description={t('settings.danger.help')} danger>
      {rights?.isOwner === false && (
        <Text ref={ownerOnly} size="sm" tabIndex={-1}>
          {t('settings.danger.ownerOnly')}
        </Text>
      )}
      <div className="vostrel-desktop-settings__row">
        <div className="vostrel-project-settings__danger-text">
          <Text size="sm" fw={600}>
            {t('settings.transfer.title')}
          </Text>
          <Text size="sm" c="dimmed">
            {t('settings.transfer.description')}
          </Text>
        </div>
        <Button variant="default" size="xs" disabled={isLocked} onClick={() => setQuestion('transfer')}>
          {t('settings.transfer.confirmAction')}
        </Button>
      </div>
      <div className="vostrel-desktop-settings__row">
        <Text size="sm" fw={600}>
          {t('settings.delete.title')}
        </Text>
        <Button color="red" size="xs" disabled={isLocked} onClick={() => setQuestion('delete')}>
          {t('settings.delete.confirmAction')}
        </Button>
      </div>
      <OwnershipTransferDialog
        opened={question === 'transfer'}
        project={project}
        candidates={(members.data ?? []).filter(({ userId }) => userId !== project.userId)}
        isTransferring={transfer.isPending}
        onClose={close}
        onConfirm={transferTo}
      />
      <ProjectDeleteDialog
        opened={question === 'delete'}
        title={project.title}
        isDeleting={deletion.isPending}
        onClose={close}
        onConfirm={remove}
      />
    </SettingsSection>
  );
}
