import { Alert, Badge, Button } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { SettingsTabs } from '../../core/forms/settings/settings-tabs.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectNotificationsPanel } from './notifications/project-notifications-panel.tsx';
import { ProjectDataExport } from './project-data-export.tsx';
import { ProjectGeneralPanel } from './project-general-panel.tsx';
import { ProjectMembersPanel } from './project-members-panel.tsx';
import './project-settings.css';
import { type ProjectSettingsMenu, projectSettingsMenus } from './project-settings-menu.ts';

const ProjectBillingPanel = lazyScreen(
  async () => (await import('./billing/project-billing-panel.tsx')).ProjectBillingPanel,
);

type Props = {
  projectId: string;
  menu: ProjectSettingsMenu;
  setMenu: (menu: ProjectSettingsMenu) => void;
  /** Called with `/projects` once the project is deleted. */
  navigate: (path: string) => void;
  onBack: () => void;
  pricingUrl?: string;
  webBillingUrl?: string;
};

const menuLabels = {
  general: 'settings.general',
  members: 'settings.members',
  billing: 'settings.billing',
  integrations: 'settings.integrations',
  data: 'settings.dataManagement',
} as const;

export function ProjectSettingsPage({
  projectId,
  menu,
  setMenu,
  navigate,
  onBack,
  pricingUrl = '/pricing',
  webBillingUrl,
}: Props) {
  const { t } = useTranslation();
  const { project: query, rights } = useProjectPermission(projectId);
  const project = query.data;
  const isReadOnly = rights?.canConfigure === false;

  return (
    <div className="vostrel-desktop-settings__page vostrel-project-settings" data-menu={menu}>
      <div>
        <Button
          className="vostrel-project-settings__back"
          variant="subtle"
          color="gray"
          size="compact-sm"
          leftSection={<IconArrowLeft size={16} aria-hidden />}
          onClick={onBack}
        >
          {t('settings.back')}
        </Button>
        <PageHeading
          title={t('settings.title')}
          description={t('settings.subtitle')}
          badge={
            project && (
              <Badge variant="light" color={project.status === 'ACTIVE' ? 'green' : 'gray'}>
                {t(project.status === 'ACTIVE' ? 'projects.status.active' : 'settings.status.inactive')}
              </Badge>
            )
          }
        />
      </div>
      <QueryStateView message="projectAccess.loadError.title" query={query} />
      {project && (
        <SettingsTabs
          label={t('settings.title')}
          tabs={projectSettingsMenus.map((name) => ({ name, label: t(menuLabels[name]) }))}
          value={menu}
          onChange={setMenu}
        >
          {isReadOnly && <Alert color="gray">{t('desktopWorkspace.readOnly')}</Alert>}
          <fieldset className="vostrel-project-settings__fields" disabled={isReadOnly}>
            {menu === 'general' && (
              <ProjectGeneralPanel project={project} onDeleted={() => navigate('/projects')} />
            )}
            {menu === 'members' && <ProjectMembersPanel projectId={projectId} />}
            {menu === 'integrations' && <ProjectNotificationsPanel project={project} />}
          </fieldset>
          {menu === 'data' && <ProjectDataExport projectId={projectId} canExport={!isReadOnly} />}
          {menu === 'billing' && (
            <ProjectBillingPanel
              projectId={projectId}
              isProjectOwner={rights?.isOwner === true}
              pricingUrl={pricingUrl}
              webBillingUrl={webBillingUrl}
            />
          )}
        </SettingsTabs>
      )}
    </div>
  );
}
