import { Badge, Button } from '@mantine/core';
import { IconArrowLeft } from '@tabler/icons-react';
import { lazyScreen } from '../../core/controls/lazy-screen.tsx';
import { PageHeading } from '../../core/controls/pages/page-heading.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useCurrentUser } from '../../core/data/current-user.ts';
import { useProjectMembers } from '../../core/data/projects/project-members.ts';
import { useDeleteProject, useProject } from '../../core/data/projects/projects.ts';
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
  /** Called after every successful change made on this page. */
  onProjectChanged?: () => void;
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
  onProjectChanged,
}: Props) {
  const { t } = useTranslation();
  const deletion = useDeleteProject();
  const query = useProject(projectId);
  const project = query.data;
  const { data: user } = useCurrentUser();
  const { data: members = [] } = useProjectMembers(projectId);
  const isOwner = project !== undefined && project.userId === user?.id;
  const role = members.find((member) => member.userId === user?.id)?.role;
  const isAdministrator = isOwner || role === 'ADMIN';
  const reportChange = () => onProjectChanged?.();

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
          {menu === 'general' && (
            <ProjectGeneralPanel
              project={project}
              members={members}
              isOwner={isOwner}
              isAdministrator={isAdministrator}
              deletion={deletion}
              onChanged={reportChange}
              onDeleted={() => {
                reportChange();
                navigate('/projects');
              }}
            />
          )}
          {menu === 'members' && <ProjectMembersPanel projectId={projectId} onChanged={reportChange} />}
          {menu === 'data' && <ProjectDataExport projectId={projectId} canExport={isAdministrator} />}
          {menu === 'integrations' && (
            <ProjectNotificationsPanel project={project} onChanged={reportChange} />
          )}
          {menu === 'billing' && (
            <ProjectBillingPanel
              projectId={projectId}
              isProjectOwner={isOwner}
              pricingUrl={pricingUrl}
              webBillingUrl={webBillingUrl}
              onChanged={reportChange}
            />
          )}
        </SettingsTabs>
      )}
    </div>
  );
}
