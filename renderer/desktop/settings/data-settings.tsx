import { Button } from '@mantine/core';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useSignedIn } from '../../core/session/use-signed-in.ts';

export function DataSettings() {
  const { keeper } = useSignedIn();
  const { t } = useTranslation();
  const confirm = useConfirm();
  const ask = () =>
    confirm({
      title: t('desktopSettings.clearData'),
      message: t('desktopSettings.dataDescription'),
      action: t('desktopSettings.clearData'),
      onConfirm: keeper.cleanDesktopLocalData,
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
    </SettingsSection>
  );
}
