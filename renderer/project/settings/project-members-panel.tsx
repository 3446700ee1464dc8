import { Badge } from '@mantine/core';
import { notifications } from '@mantine/notifications';
import { useMemo } from 'react';
import type { ProjectRole } from '../../../shared/contracts/project-rights.ts';
import { useConfirm } from '../../core/controls/dialogs/confirm.tsx';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import { EmptyState } from '../../core/controls/states/empty-state.tsx';
import { QueryStateView } from '../../core/controls/states/query-state-view.tsx';
import { useStableActions } from '../../core/controls/use-stable-actions.ts';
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

const estimateHeight = () => 55;

export function ProjectMembersPanel({ projectId }: { projectId: string }) {
  const { t } = useTranslation();
  const confirm = useConfirm();
  const query = useProjectMembers(projectId);
  const members = query.data;
  const roleChange = useUpdateProjectMember(projectId);
  const removal = useRemoveProjectMember(projectId);
  const rows = useMemo(() => members?.map((member) => ({ key: member.id, member })) ?? [], [members]);
  const rowProps = useNextRow(rows.map(({ key }) => key));

  const follow = async (
    change: Promise<unknown>,
    message: 'settings.member.roleChanged' | 'settings.member.removed',
  ) => {
    if (await awaitSuccess(change)) notifications.show({ color: 'green', message: t(message) });
  };
  const actions = useStableActions({
    onChangeRole: (memberId: string, role: ProjectRole) =>
      void follow(roleChange.mutateAsync({ memberId, request: { role } }), 'settings.member.roleChanged'),
    onRemove: (memberId: string, name: string) =>
      confirm({
        title: t('settings.member.removeTitle'),
        message: t('settings.member.removeConfirm', { name }),
        action: t('settings.member.remove'),
        onConfirm: () => void follow(removal.mutateAsync(memberId), 'settings.member.removed'),
      }),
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
        {members?.length === 0 ? (
          <EmptyState title={t('settings.member.empty')} description={t('settings.member.emptyHelp')} />
        ) : (
          <RowsInSight
            aria-label={t('settings.member.list')}
            rows={rows}
            estimateHeight={estimateHeight}
            renderRow={({ key, member }) => (
              <div {...rowProps(key)}>
                <ProjectMemberRow
                  member={member}
                  isBusy={roleChange.isPending || removal.isPending}
                  {...actions}
                />
              </div>
            )}
          />
        )}
      </SettingsSection>
    </>
  );
}
