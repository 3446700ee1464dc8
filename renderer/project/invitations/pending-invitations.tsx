import { Badge } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useState } from 'react';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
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
> & { focusWhenEmpty: () => void };

const estimateHeight = () => 66;

/** Invitations that nobody has answered yet, to be sent again or taken back. */
export function PendingInvitations(props: Props) {
  const { invitations, resendInvitation, revokeInvitation, focusWhenEmpty } = props;
  const { t } = useTranslation();
  const [cancelled, setCancelled] = useState<ProjectInvitation>();
  const pending = invitations.data?.filter(({ status }) => status === 'PENDING');
  const rows = pending?.map((invitation) => ({ key: invitation.id, invitation })) ?? [];
  const rowProps = useNextRow(
    rows.map(({ key }) => key),
    focusWhenEmpty,
  );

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
      {rows.length > 0 && (
        <RowsInSight
          aria-label={t('desktopInvite.pendingTitle')}
          rows={rows}
          estimateHeight={estimateHeight}
          renderRow={({ key, invitation }) => (
            <div {...rowProps(key)}>
              <PendingInvitation
                invitation={invitation}
                resend={{
                  disabled: resendInvitation.isPending,
                  loading: resendInvitation.isPending && resendInvitation.variables === key,
                  start: () => void resend(key),
                }}
                cancel={{ disabled: revokeInvitation.isPending, start: () => setCancelled(invitation) }}
              />
            </div>
          )}
        />
      )}
      <CancelInvitationDialog
        invitation={cancelled}
        revocation={revokeInvitation}
        onClose={() => setCancelled(undefined)}
      />
    </SettingsSection>
  );
}
