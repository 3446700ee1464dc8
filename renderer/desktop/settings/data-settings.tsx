import { Alert, Button, Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';
import { SettingsSection } from './settings-section.tsx';

export function DataSettings({ cleanFeedback, onCleanLocalData }: DesktopSettingsProps) {
  const { t } = useTranslation();
  const ask = () =>
    modals.openConfirmModal({
      title: t('desktopSettings.clearData'),
      children: <Text size="sm">{t('desktopSettings.dataDescription')}</Text>,
      labels: { confirm: t('desktopSettings.clearData'), cancel: t('common.cancel') },
      confirmProps: { color: 'red' },
      closeButtonProps: { 'aria-label': t('common.close') },
      onConfirm: onCleanLocalData,
    });
  return (
    <SettingsSection
      title={t('desktopSettings.data')}
      description={t('desktopSettings.dataDescription')}
      danger
    >
      <Button
        className="vostrel-desktop-settings__action"
        color="red"
        variant="outline"
        size="xs"
        onClick={ask}
      >
        {t('desktopSettings.clearData')}
      </Button>
      {cleanFeedback && <Alert color="green">{cleanFeedback}</Alert>}
    </SettingsSection>
  );
}
