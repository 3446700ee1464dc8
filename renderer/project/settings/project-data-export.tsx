/*
 * Offers a project's data for download, with one button for each export format. A single mutation
 * serves all of them, and its state drives the buttons and the status line.
 */
import { Alert, Button, Group, Text } from '@mantine/core';
import { IconDownload } from '@tabler/icons-react';
import { PROJECT_EXPORT_FORMATS, useProjectExport } from '../../core/data/projects/project-export.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { projectId: string; canExport: boolean };

export function ProjectDataExport({ projectId, canExport }: Props) {
  const { t } = useTranslation();
  // The variables hold the format of the latest request. With them the spinner shows on the
  // pressed button, while isPending disables the others as well.
  const { mutate, variables, isPending, isSuccess } = useProjectExport(projectId);
  // The status line below stays in the page even when it is empty, since screen readers announce
  // changes most reliably in a region that already exists.
  return (
    <SettingsSection title={t('settings.export.title')} description={t('settings.export.description')}>
      <Text size="sm" c="dimmed">
        {t('settings.export.notice')}
      </Text>
      {!canExport && <Alert color="yellow">{t('settings.export.permission')}</Alert>}
      <Group gap="xs">
        {PROJECT_EXPORT_FORMATS.map((format) => (
          <Button
            key={format}
            size="xs"
            variant={format === 'bundle' ? 'filled' : 'default'}
            leftSection={<IconDownload size={16} aria-hidden />}
            loading={isPending && variables === format}
            disabled={!canExport || isPending}
            onClick={() => mutate(format)}
          >
            {t(`settings.export.${format}`)}
          </Button>
        ))}
      </Group>
      <Text size="sm" role="status">
        {isPending && t('settings.export.preparing')}
        {isSuccess && t('settings.export.success')}
      </Text>
    </SettingsSection>
  );
}
