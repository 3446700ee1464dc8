import { Alert, Badge } from '@mantine/core';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useProjectInvitations } from '../../core/data/projects/project-invitations.ts';
import { useManagedProject } from '../../core/data/projects/use-managed-project.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { InvitationForm } from './invitation-form.tsx';
import { MemberList } from './member-list.tsx';
import { PendingInvitations } from './pending-invitations.tsx';
import './people.css';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';

type Props = { projectId: string; enabled: boolean };

/** Who takes part in the project, and who is asked to. */
export function MemberInvitationPanel({ projectId, enabled }: Props) {
  const { t } = useTranslation();
  if (projectId) return <ProjectPeople projectId={projectId} enabled={enabled} />;
  return (
    <SettingsSection title={t('desktopInvite.title')}>
      <Alert color="gray">{t('desktopInvite.noProject')}</Alert>
    </SettingsSection>
  );
}

function ProjectPeople({ projectId, enabled }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const managed = useManagedProject(projectId, enabled);
  const { project, members } = managed;
  const mayInvite = managed.mayManage && managed.isActive;
  const { createInvitation, ...invitations } = useProjectInvitations(projectId, enabled && mayInvite);
  const current = project.data && `${t('desktopInvite.currentProject')}: ${project.data.title}`;
  return (
    <>
      <SettingsSection
        title={t('desktopInvite.title')}
        badge={
          current && (
            <Badge variant="light" color="gray" title={current}>
              {current}
            </Badge>
          )
        }
        description={t('desktopInvite.description')}
      >
        <WorkspaceStateView {...managed.readState} centered={false} />
        {mayInvite && (
          <InvitationForm
            enabled={enabled}
            isSending={createInvitation.isPending}
            send={createInvitation.mutateAsync}
          />
        )}
        {managed.isRightKnown && !mayInvite && (
          <Alert color="gray">{t('desktopInvite.permissionDenied')}</Alert>
        )}
      </SettingsSection>
      {mayInvite && <PendingInvitations {...invitations} />}
      {members.data && (
        <MemberList members={members.data} ownerId={project.data?.userId} userId={scope.userId} />
      )}
    </>
  );
}
