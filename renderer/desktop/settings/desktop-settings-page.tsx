import { type ReactNode, useState } from 'react';
import type { WorkerTask } from '../../../shared/contracts/mobile-runs/mobile-run.ts';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { SettingsTabs } from '../../core/forms/settings/settings-tabs.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { AboutSettings } from './about-settings.tsx';
import { AccountSettings } from './account-settings.tsx';
import { DataSettings } from './data-settings.tsx';
import { DeviceSettings } from './device-settings.tsx';
import { GeneralSettings } from './general-settings.tsx';

type Props = {
  /** The selected project; empty when there is none. */
  projectId: string;
  onOpenWorkerRun: (task: WorkerTask) => void;
  onLogout: () => void;
  onOpenTools: () => void;
  onProjectDeleted: (projectId: string) => void;
};

const tabs = ['general', 'account', 'devices', 'about', 'data'] as const;

/** The application's own settings and those of the selected project. */
export function DesktopSettingsPage({ projectId, ...props }: Props) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<(typeof tabs)[number]>('general');
  const panels: Record<typeof tab, () => ReactNode> = {
    general: () => <GeneralSettings projectId={projectId} onProjectDeleted={props.onProjectDeleted} />,
    account: () => <AccountSettings projectId={projectId} onLogout={props.onLogout} />,
    devices: () => (
      <DeviceSettings
        projectId={projectId}
        onOpenTools={props.onOpenTools}
        onOpenWorkerRun={props.onOpenWorkerRun}
      />
    ),
    about: () => <AboutSettings />,
    data: () => <DataSettings />,
  };
  return (
    <div className="vostrel-desktop-settings__page">
      <PageHeading title={t('nav.settings')} description={t('desktopSettings.description')} />
      <SettingsTabs
        label={t('nav.settings')}
        tabs={tabs.map((name) => ({ name, label: t(`desktopSettings.${name}`) }))}
        value={tab}
        onChange={setTab}
      >
        {panels[tab]()}
      </SettingsTabs>
    </div>
  );
}
