import { Badge } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import {
  useProjectMembers,
  useRemoveProjectMember,
  useUpdateProjectMember,
} from '../../core/data/projects/project-members.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectMemberForm } from './project-member-form.tsx';
import { ProjectMemberRow } from './project-member-row.tsx';

export function ProjectMembersPanel({ projectId }: { projectId: string }) {
  const { t } = useTranslation();
  const confirm = useConfirm();
  const query = useProjectMembers(projectId);
  const members = query.data;
  const roleChange = useUpdateProjectMember(projectId);
  const removal = useRemoveProjectMember(projectId);

  const follow = async (
    change: Promise<unknown>,
    message: 'settings.member.roleChanged' | 'settings.member.removed',
  ) => {
    if (await awaitSuccess(change)) notifications.show({ color: 'green', message: t(message) });
  };
  const confirmMemberRemoval = (memberId: string, name: string) =>
    confirm({
      title: t('settings.member.removeTitle'),
      message: t('settings.member.removeConfirm', { name }),
      action: t('settings.member.remove'),
      onConfirm: () => void follow(removal.mutateAsync(memberId), 'settings.member.removed'),
    });

  return (
    <>
      <ProjectMemberForm projectId={projectId} />
      <SettingsSection
        title={t('settings.member.list')}
        badge={
          members && (
            <Badge variant="light" color="gray">
              {t('settings.member.count', { count: members.length })}
            </Badge>
          )
        }
        description={t('settings.member.listHelp')}
      >
        <QueryStateView query={query} centered={false} />
        <ul className="vostrel-project-member-list">
          {members?.map((member) => (
            <ProjectMemberRow
              key={member.id}
              member={member}
              isBusy={roleChange.isPending || removal.isPending}
              onChangeRole={(role) =>
                void follow(
                  roleChange.mutateAsync({ memberId: member.id, request: { role } }),
                  'settings.member.roleChanged',
                )
              }
              onRemove={(name) => confirmMemberRemoval(member.id, name)}
            />
          ))}
        </ul>
        {members?.length === 0 && (
          <EmptyState title={t('settings.member.empty')} description={t('settings.member.emptyHelp')} />
        )}
      </SettingsSection>
    </>
  );
}
