import { Input, SegmentedControl, useMantineColorScheme } from '@mantine/core';
import { languageNames, SUPPORTED_LANGUAGES } from '../../../shared/contracts/languages.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { isSupportedLanguage } from '../../core/language/supported-language.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

const themes = [
  { value: 'auto', label: 'desktopSettings.systemTheme' },
  { value: 'light', label: 'theme.light' },
  { value: 'dark', label: 'theme.dark' },
] as const;

export function AppearanceSettings() {
  const { t, language, setLanguage } = useTranslation();
  const { colorScheme, setColorScheme } = useMantineColorScheme();
  return (
    <SettingsSection
      title={t('desktopDashboard.appearance')}
      description={t('desktopSettings.appearanceDescription')}
    >
      <SegmentedControl
        className="vostrel-desktop-settings__theme"
        aria-label={t('desktopDashboard.appearance')}
        data={themes.map(({ value, label }) => ({ value, label: t(label) }))}
        value={colorScheme}
        onChange={(value) => {
          const theme = themes.find((candidate) => candidate.value === value);
          if (theme) setColorScheme(theme.value);
        }}
      />
      <Input.Wrapper label={t('common.language')} labelElement="div">
        <SegmentedControl
          className="vostrel-desktop-settings__language"
          aria-label={t('common.language')}
          data={SUPPORTED_LANGUAGES.map((value) => ({ value, label: languageNames[value] }))}
          value={language}
          onChange={(value) => {
            if (isSupportedLanguage(value)) setLanguage(value);
          }}
        />
      </Input.Wrapper>
    </SettingsSection>
  );
}
