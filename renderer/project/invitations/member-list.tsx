import { Avatar, Badge, Text } from '@mantine/core';
import { useMemo } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import type { ProjectMember } from '../../core/data/projects/project-records.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { members: ProjectMember[]; ownerId: string | undefined; userId: string };

const roleLabels: Record<string, MessageKey> = {
  ADMIN: 'desktopInvite.memberRoleAdmin',
  EDITOR: 'desktopInvite.memberRoleQA',
};

const estimateHeight = () => 56;

export function MemberList({ members, ownerId, userId }: Props) {
  const { t } = useTranslation();
  const rows = useMemo(() => members.map((member) => ({ key: member.id, member })), [members]);
  return (
    <SettingsSection
      title={t('desktopInvite.membersTitle')}
      badge={
        <Badge variant="light" color="gray">
          {members.length}
        </Badge>
      }
    >
      <RowsInSight
        aria-label={t('desktopInvite.membersTitle')}
        rows={rows}
        estimateHeight={estimateHeight}
        renderRow={({ member }) => (
          <MemberRow member={member} isOwner={member.userId === ownerId} isMe={member.userId === userId} />
        )}
      />
    </SettingsSection>
  );
}

function MemberRow({ member, isOwner, isMe }: { member: ProjectMember; isOwner: boolean; isMe: boolean }) {
  const { t, language } = useTranslation();
  const { name, email, profileImageUrl } = member.user;
  const [initial = '?'] = name || email;
  const role = roleLabels[member.role] ?? 'desktopInvite.memberRoleViewer';
  return (
    <div className="vostrel-project-members__row">
      <Avatar src={profileImageUrl} size={32} alt="">
        {initial.toUpperCase()}
      </Avatar>
      <div className="vostrel-project-members__person">
        <Text component="div" size="sm" fw={500} truncate>
          {name || email}
          {isMe && (
            <Badge variant="light" size="sm" ml={8}>
              {t('common.me')}
            </Badge>
          )}
        </Text>
        {name && (
          <Text size="xs" c="dimmed" truncate>
            {email}
          </Text>
        )}
      </div>
      <Badge variant="light" color="gray">
        {t(isOwner ? 'desktopInvite.memberRoleOwner' : role)}
      </Badge>
      <Text size="xs" c="dimmed">
        {t('desktopInvite.memberJoinedAt', {
          date: new Date(member.createdAt).toLocaleDateString(language),
        })}
      </Text>
    </div>
  );
}
