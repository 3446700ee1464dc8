import { Alert, Button, Group, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { useDropzone } from 'react-dropzone';
import { useObjectUrl } from '../../core/controls/images/use-object-url.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { fileReferenceUrl } from '../../core/data/files/file-references.ts';
import { projectLogoFileSchema, useUpdateProjectLogo } from '../../core/data/projects/project-logo.ts';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { LogoFileButton } from '../identity/logo-file-button.tsx';
import { ProjectPicture } from '../identity/project-picture.tsx';
import './project-settings.css';

type Props = { projectId: string; enabled: boolean };

export function ProjectLogoSettings({ projectId, enabled }: Props) {
  const { t } = useTranslation();
  const managed = useManagedProject(projectId, enabled);
  const update = useUpdateProjectLogo(projectId);
  const [chosen, setChosen] = useState<File | null>(null);
  const isValid = chosen !== null && projectLogoFileSchema.safeParse({ file: chosen }).success;
  const chosenUrl = useObjectUrl(isValid ? chosen : null);

  const project = managed.project.data;
  const currentUrl = project?.logoKey ? fileReferenceUrl(project.logoKey) : undefined;
  const canChange = managed.canManage && managed.isActive;
  const isBusy = update.isPending;
  const isOpen = canChange && !isBusy;
  const zone = useDropzone({
    onDropAccepted: ([file]) => file && setChosen(file),
    disabled: !isOpen,
    noClick: true,
    noKeyboard: true,
  });

  const change = async (file: File | null) => {
    if (!project) return;
    const isSaved = await awaitSuccess(update.mutateAsync({ file, expectedUpdatedAt: project.updatedAt }));
    if (!isSaved) return;
    setChosen(null);
    if (file) notifications.show({ color: 'green', message: t('desktopLogo.saved') });
  };

  return (
    <SettingsSection title={t('desktopLogo.title')} description={project?.title}>
      <WorkspaceStateView {...managed.readState} centered={false} />
      <div
        {...zone.getRootProps()}
        className="vostrel-project-logo-settings__zone"
        data-dragging={zone.isDragActive || undefined}
      >
        <ProjectPicture src={chosenUrl ?? currentUrl} alt={t('desktopLogo.preview')} size={80} />
        <div>
          <Text size="sm">{t('desktopLogo.drop')}</Text>
          <Text size="xs" c="dimmed" mb="xs">
            {t('desktopLogo.hint')}
          </Text>
          <Group gap="xs" wrap="nowrap">
            <LogoFileButton disabled={!isOpen} onChoose={setChosen} />
            <Text size="xs" c="dimmed" truncate>
              {chosen?.name}
            </Text>
          </Group>
        </div>
      </div>
      {chosen && !isValid && <Alert color="red">{t('desktopLogo.invalid')}</Alert>}
      {managed.isRightKnown && !(managed.mayManage && managed.isActive) && (
        <Alert color="gray">{t('desktopLogo.permission')}</Alert>
      )}
      <Group gap="xs">
        <Button
          variant="default"
          size="xs"
          mr="auto"
          disabled={!isOpen || !project?.logoKey}
          onClick={() => void change(null)}
        >
          {t('desktopLogo.remove')}
        </Button>
        <Button variant="default" size="xs" disabled={!chosen || isBusy} onClick={() => setChosen(null)}>
          {t('common.cancel')}
        </Button>
        <Button
          size="xs"
          loading={isBusy}
          disabled={!canChange || !isValid}
          onClick={() => void change(chosen)}
        >
          {t('common.save')}
        </Button>
      </Group>
    </SettingsSection>
  );
}
