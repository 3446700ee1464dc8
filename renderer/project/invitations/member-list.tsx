import { Avatar, Badge, Text } from '@mantine/core';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import type { ProjectMember } from '../../core/data/projects/project-records.ts';
import { SettingsSection } from '../../core/forms/settings/settings-section.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = { members: ProjectMember[]; ownerId: string | undefined; userId: string };

const roleLabels: Record<string, MessageKey> = {
  ADMIN: 'desktopInvite.memberRoleAdmin',
  EDITOR: 'desktopInvite.memberRoleQA',
};

export function MemberList({ members, ownerId, userId }: Props) {
  const { t } = useTranslation();
  return (
    <SettingsSection
      title={t('desktopInvite.membersTitle')}
      badge={
        <Badge variant="light" color="gray">
          {members.length}
        </Badge>
      }
    >
      <ul className="vostrel-project-members">
        {members.map((member) => (
          <MemberRow
            key={member.id}
            member={member}
            isOwner={member.userId === ownerId}
            isMe={member.userId === userId}
          />
        ))}
      </ul>
    </SettingsSection>
  );
}

function MemberRow({ member, isOwner, isMe }: { member: ProjectMember; isOwner: boolean; isMe: boolean }) {
  const { t, language } = useTranslation();
  const { name, email, profileImageUrl } = member.user;
  const [initial = '?'] = name || email;
  const role = roleLabels[member.role] ?? 'desktopInvite.memberRoleViewer';
  return (
    <li className="vostrel-project-members__row">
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
    </li>
  );
}
