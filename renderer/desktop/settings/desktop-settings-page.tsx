import { type ComponentType, useState } from 'react';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { SettingsTabs } from '../../core/forms/settings/settings-tabs.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AboutSettings } from './about-settings.tsx';
import { AccountSettings } from './account-settings.tsx';
import { DataSettings } from './data-settings.tsx';
import type { DesktopSettingsProps } from './desktop-settings-props.ts';
import { DeviceSettings } from './device-settings.tsx';
import { GeneralSettings } from './general-settings.tsx';

const panels = {
  general: GeneralSettings,
  account: AccountSettings,
  devices: DeviceSettings,
  about: AboutSettings,
  data: DataSettings,
} satisfies Record<string, ComponentType<DesktopSettingsProps>>;
const tabs = Object.keys(panels) as (keyof typeof panels)[];

/** The application's own settings and those of the selected project. What it needs and does comes from the frame. */
export function DesktopSettingsPage(props: DesktopSettingsProps) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<keyof typeof panels>('general');
  const Panel = panels[tab];
  return (
    <div className="vostrel-desktop-settings__page">
      <PageHeading title={t('nav.settings')} description={t('desktopSettings.description')} />
      <SettingsTabs
        label={t('nav.settings')}
        tabs={tabs.map((name) => ({ name, label: t(`desktopSettings.${name}`) }))}
        value={tab}
        onChange={setTab}
      >
        <Panel {...props} />
      </SettingsTabs>
    </div>
  );
}
