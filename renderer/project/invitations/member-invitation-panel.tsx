/*
 * Shows the people of a project: a form for inviting, the invitations that wait and the members.
 * The rights read for the project decide what appears. The form comes with the right to manage and
 * then stays, the waiting invitations need that right at the moment, and the members need only
 * their own data. The invitation hook serves both the form and the list, and a ref to the form
 * lets the list move the focus there when it has become empty.
 */
import { Alert, Badge } from '@mantine/core';
import { useRef, useState } from 'react';
import { missingRightText } from '../../core/controls/missing-right-text.ts';
import { WorkspaceStateView } from '../../core/controls/states/workspace-state-view.tsx';
import { useProjectInvitations } from '../../core/data/projects/project-invitations.ts';
import { useProjectPermission } from '../../core/data/projects/project-permission.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { InvitationForm } from './invitation-form.tsx';
import { MemberList } from './member-list.tsx';
import { PendingInvitations } from './pending-invitations.tsx';
import './people.css';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';

type Props = { projectId: string };

/** The project's members, and who is invited to it. */
export function MemberInvitationPanel({ projectId }: Props) {
  const { t } = useTranslation();
  // An empty id stops here. The hooks that need a project sit in a component of their own, as
  // hooks must not follow a conditional return.
  if (projectId) return <ProjectPeople projectId={projectId} />;
  return (
    <SettingsSection title={t('desktopInvite.title')}>
      <Alert color="gray">{t('desktopInvite.noProject')}</Alert>
    </SettingsSection>
  );
}

function ProjectPeople({ projectId }: Props) {
  const scope = useDesktopScope();
  const { t } = useTranslation();
  // `rights` can be undefined. The alert about the missing right compares with `false`, so in that
  // case neither it nor the waiting invitations appear.
  const { project, members, canManage, rights, readState } = useProjectPermission(projectId);
  // Creating goes to the form, and whatever else the hook returns is spread into the list as
  // props. The same data answers `isInvited`, which compares the typed address in lower case and
  // says no while the invitations are not loaded.
  const { createInvitation, ...invitations } = useProjectInvitations(projectId, canManage);
  // What was typed stays in sight when the right ends.
  const [isInviting, setIsInviting] = useState(canManage);
  // Setting state while rendering makes React render this component again at once, and the
  // condition is false by then, so it can't loop. Nothing sets it back: a right that goes from
  // false to true to false gives false, true, true, and the form remains with its button disabled.
  if (canManage && !isInviting) setIsInviting(true);
  // Null while the form is not shown, so the focus call then does nothing.
  const form = useRef<HTMLFormElement>(null);
  // Undefined until the project is read, which leaves the badge out.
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
        <WorkspaceStateView {...readState} centered={false} />
        {isInviting && (
          <InvitationForm
            ref={form}
            projectId={projectId}
            canSend={canManage}
            isInvited={(email) =>
              invitations.invitations.data?.some(
                (known) => known.status === 'PENDING' && known.email === email.toLowerCase(),
              ) === true
            }
            send={createInvitation.mutateAsync}
          />
        )}
        {rights?.canManage === false && (
          <Alert color="gray">{t(missingRightText(project.data, 'desktopInvite.permissionDenied'))}</Alert>
        )}
      </SettingsSection>
      {rights?.canManage && (
        <PendingInvitations
          {...invitations}
          focusWhenEmpty={() => form.current?.querySelector('input')?.focus()}
        />
      )}
      {members.data && (
        <MemberList members={members.data} ownerId={project.data?.userId} userId={scope.userId} />
      )}
    </>
  );
}
