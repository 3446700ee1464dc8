import { Badge } from '@mantine/core';
import { useInterval } from '@mantine/hooks';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { serviceNow } from '../../../shared/contracts/service-time.ts';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import type { useProjectInvitations } from '../../core/data/projects/project-invitations.ts';
import type { ProjectInvitation } from '../../core/data/projects/project-records.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { CancelInvitationDialog } from './cancel-invitation-dialog.tsx';
import { notifyInvitationFailure } from './notify-invitation-failure.ts';
import { PendingInvitation } from './pending-invitation.tsx';

type Props = Pick<
  ReturnType<typeof useProjectInvitations>,
  'invitations' | 'resendInvitation' | 'revokeInvitation'
>;

/** Invitations that nobody has answered yet, to be sent again or taken back. */
export function PendingInvitations({ invitations, resendInvitation, revokeInvitation }: Props) {
  const { t } = useTranslation();
  const [now, setNow] = useState(serviceNow);
  useInterval(() => setNow(serviceNow()), 1000, { autoInvoke: true });
  const [cancelled, setCancelled] = useState<ProjectInvitation>();
  const pending = invitations.data?.filter(({ status }) => status === 'PENDING');

  const resend = async (id: string) => {
    const title = t('desktopInvite.resend');
    try {
      await resendInvitation.mutateAsync(id);
      notifications.show({ title, message: t('desktopInvite.resendSuccess'), color: 'green' });
    } catch (error) {
      notifyInvitationFailure(title, error);
    }
  };

  return (
    <SettingsSection
      title={t('desktopInvite.pendingTitle')}
      badge={
        pending && (
          <Badge variant="light" color="gray">
            {pending.length}
          </Badge>
        )
      }
    >
      <QueryStateView query={invitations} centered={false} />
      {pending?.length === 0 && (
        <EmptyState title={t('desktopInvite.pendingEmpty')} description={t('settings.member.emptyHelp')} />
      )}
      {pending && pending.length > 0 && (
        <ul className="vostrel-project-invitations">
          {pending.map((invitation) => (
            <PendingInvitation
              key={invitation.id}
              invitation={invitation}
              now={now}
              resend={{
                disabled: resendInvitation.isPending,
                loading: resendInvitation.isPending && resendInvitation.variables === invitation.id,
                start: () => void resend(invitation.id),
              }}
              cancel={{ disabled: revokeInvitation.isPending, start: () => setCancelled(invitation) }}
            />
          ))}
        </ul>
      )}
      <CancelInvitationDialog
        invitation={cancelled}
        revocation={revokeInvitation}
        onClose={() => setCancelled(undefined)}
      />
    </SettingsSection>
  );
}
