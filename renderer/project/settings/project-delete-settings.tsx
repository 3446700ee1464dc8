import { Button, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { useDeleteProject } from '../../core/data/projects/projects.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useOneAtATime } from '../../core/forms/use-one-at-a-time.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectDeleteDialog } from './project-delete-dialog.tsx';

type Props = {
  projectId: string;
  onDeleted: (projectId: string) => void;
};

export function ProjectDeleteSettings({ projectId, onDeleted }: Props) {
  const { t } = useTranslation();
  const { project, readState, isOwner, rights } = useProjectPermission(projectId);
  const deletion = useDeleteProject();
  const [isAsking, setIsAsking] = useState(false);

  const remove = useOneAtATime(async (confirmationTitle: string) => {
    const deleted = deletion.mutateAsync({ id: projectId, payload: { confirmationTitle } });
    if (!(await awaitSuccess(deleted))) return;
    notifications.show({ color: 'green', message: t('settings.delete.success') });
    setIsAsking(false);
    onDeleted(projectId);
  });

  return (
    <SettingsSection title={t('settings.delete.title')} description={t('settings.delete.description')} danger>
      {rights?.isOwner === false && <Text size="sm">{t('settings.danger.ownerOnly')}</Text>}
      <WorkspaceStateView {...readState} centered={false} />
      <Button
        color="red"
        variant="outline"
        size="xs"
        className="vostrel-desktop-settings__action"
        disabled={!isOwner || deletion.isPending}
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
