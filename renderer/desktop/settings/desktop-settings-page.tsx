import { type ReactNode, useState } from 'react';
import type { WorkerTask } from '../../../shared/contracts/mobile-runs/mobile-run.ts';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { SettingsTabs } from '../../core/forms/settings/settings-tabs.tsx';
import { useIsUnsaved } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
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

type Tab = (typeof tabs)[number];
const tabs = ['general', 'account', 'devices', 'about', 'data'] as const;

/** The application's own settings and those of the selected project. */
export function DesktopSettingsPage({ projectId, ...props }: Props) {
  const { t } = useTranslation();
  // What was typed when the session ended comes back on the tab where it stood.
  const isUnsaved = useIsUnsaved();
  const kept = useKeptWork('settings tab', (): Tab | undefined => (isUnsaved() ? tab : undefined));
  const [tab, setTab] = useState<Tab>(kept ?? 'general');
  const panels: Record<Tab, () => ReactNode> = {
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
