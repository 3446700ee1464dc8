import { Button, Text } from '@mantine/core';
import { product } from '../../../shared/product.ts';
import { useApplicationFacts } from '../../core/data/computer/use-application-facts.ts';
import { useUpdateCheck } from '../../core/data/computer/use-update-check.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

const systemNames: Record<string, string> = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' };

export function AboutSettings() {
  const { version, platform } = useApplicationFacts();
  const { updateStatus, isChecking, check } = useUpdateCheck();
  const { t } = useTranslation();
  return (
    <SettingsSection title={t('desktopSettings.about')} description={t('desktopSettings.aboutDescription')}>
      <div>
        <Text fw={500}>
          {product.name} v{version}
        </Text>
        <Text size="sm" c="dimmed">
          {t('desktopSettings.platform')}: {systemNames[platform] ?? platform}
        </Text>
      </div>
      <div className="vostrel-desktop-settings__row">
        <Text size="sm" role="status">
          {t('desktopRelease.status')}: {updateStatus}
        </Text>
        <Button variant="default" size="xs" loading={isChecking} onClick={check}>
          {t('desktopRelease.updateHelp')}
        </Button>
      </div>
    </SettingsSection>
  );
}
