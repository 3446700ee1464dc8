import { Alert, Button, Group, Text } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { useDropzone } from 'react-dropzone';
import { useObjectUrl } from '../../core/controls/images/use-object-url.ts';
import { missingRightText } from '../../core/controls/missing-right-text.ts';
import { announce } from '../../core/controls/news/announce.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { fileReferenceUrl } from '../../core/data/files/file-references.ts';
import { projectLogoFileSchema, useUpdateProjectLogo } from '../../core/data/projects/project-logo.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { LogoFileButton } from '../identity/logo-file-button.tsx';
import { ProjectPicture } from '../identity/project-picture.tsx';
import './project-settings.css';

type Props = { projectId: string };

export function ProjectLogoSettings({ projectId }: Props) {
  const { t } = useTranslation();
  const { project: query, canManage, rights, readState } = useProjectPermission(projectId);
  const update = useUpdateProjectLogo();
  const [chosen, setChosen] = useState<File | null>(null);
  useUnsavedWork(chosen !== null);
  const isValid = chosen !== null && projectLogoFileSchema.safeParse({ file: chosen }).success;
  const chosenUrl = useObjectUrl(isValid ? chosen : null);

  const project = query.data;
  const currentUrl = project?.logoKey ? fileReferenceUrl(project.logoKey) : undefined;
  const isBusy = update.isPending;
  const isOpen = canManage && !isBusy;
  const zone = useDropzone({
    onDropAccepted: ([file]) => file && setChosen(file),
    disabled: !isOpen,
    noClick: true,
    noKeyboard: true,
  });

  const change = async (file: File | null) => {
    if (!project) return;
    const isSaved = await awaitSuccess(update.mutateAsync({ file, seen: project }));
    if (!isSaved) return;
    setChosen(null);
    if (file) notifications.show({ color: 'green', message: t('desktopLogo.saved') });
    else announce(t('common.news.deleted', { title: t('desktopLogo.title') }));
  };

  return (
    <SettingsSection title={t('desktopLogo.title')} description={project?.title}>
      <WorkspaceStateView {...readState} centered={false} />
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
      {chosen && !isValid && (
        <Alert role="alert" color="red">
          {t('desktopLogo.invalid')}
        </Alert>
      )}
      {rights?.canManage === false && (
        <Alert color="gray">{t(missingRightText(project, 'desktopLogo.permission'))}</Alert>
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
          disabled={!canManage || !isValid}
          onClick={() => void change(chosen)}
        >
          {t('common.save')}
        </Button>
      </Group>
    </SettingsSection>
  );
}
