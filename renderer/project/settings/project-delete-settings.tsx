import { Button, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import { useDesktopDeleteProject } from '../../core/data/workspace-mutations.ts';
import { showApiErrorModal } from '../../core/errors/show-api-error-modal.tsx';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectDeleteDialog } from './project-delete-dialog.tsx';

type Props = {
  projectId: string;
  enabled: boolean;
  onDeleted: (projectId: string) => void;
};

export function ProjectDeleteSettings({ projectId, enabled, onDeleted }: Props) {
  const { t } = useTranslation();
  const { project, readState, isOwner } = useManagedProject(projectId, enabled);
  const deletion = useDesktopDeleteProject();
  const [isAsking, setIsAsking] = useState(false);

  const remove = async (confirmationTitle: string) => {
    try {
      await deletion.mutateAsync({ id: projectId, payload: { confirmationTitle } });
      notifications.show({ color: 'green', message: t('settings.delete.success') });
      setIsAsking(false);
      onDeleted(projectId);
    } catch (error) {
      showApiErrorModal(error);
    }
  };

  return (
    <SettingsSection title={t('settings.delete.title')} description={t('settings.delete.description')} danger>
      {project.data && !isOwner && <Text size="sm">{t('settings.danger.ownerOnly')}</Text>}
      <WorkspaceStateView {...readState} centered={false} />
      <Button
        color="red"
        variant="outline"
        size="xs"
        className="vostrel-desktop-settings__action"
        disabled={!enabled || !isOwner || deletion.isPending}
        onClick={() => setIsAsking(true)}
      >
        {t('settings.delete.confirmAction')}
      </Button>
      <ProjectDeleteDialog
        title={project.data?.title ?? ''}
        opened={isAsking}
        isDeleting={deletion.isPending}
        onClose={() => setIsAsking(false)}
        onConfirm={remove}
      />
    </SettingsSection>
  );
}
