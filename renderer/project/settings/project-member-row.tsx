import { ActionIcon, Avatar, Menu, Select, Text } from '@mantine/core';
import { IconDots, IconTrash } from '@tabler/icons-react';
import { memo, useState } from 'react';
import type { ProjectRole } from '../../../shared/contracts/project-rights.ts';
import type { ProjectMember } from '../../core/data/projects/project-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useRoleOptions } from './use-role-options.ts';

type Props = {
  member: ProjectMember;
  isBusy: boolean;
  /** Both stay the same, or each change would draw every row again. */
  onChangeRole: (memberId: string, role: ProjectRole) => void;
  onRemove: (memberId: string, displayName: string) => void;
};

export const ProjectMemberRow = memo(function ProjectMemberRow(props: Props) {
  const { member, isBusy, onChangeRole, onRemove } = props;
  const { t } = useTranslation();
  const roles = useRoleOptions(member.role);
  const { name, email, profileImageUrl } = member.user;
  const displayName = name || email;
  const isOwner = member.role === 'OWNER';
  // The arrow keys need the list to be there before it opens.
  const [isReached, setIsReached] = useState(false);
  return (
    <div className="vostrel-project-member">
      <Avatar src={profileImageUrl} name={displayName} size={32} alt="" />
      <div className="vostrel-project-member__person">
        <Text size="sm" fw={500} truncate>
          {displayName}
        </Text>
        <Text size="xs" c="dimmed" truncate>
          {email}
        </Text>
      </div>
      <Select
        className="vostrel-project-member__role"
        size="xs"
        aria-label={`${t('settings.member.role')}: ${displayName}`}
        data={roles}
        value={member.role}
        onChange={(value) => {
          const role = roles.find((option) => option.value === value)?.value;
          if (role && role !== member.role) onChangeRole(member.id, role);
        }}
        allowDeselect={false}
        disabled={isOwner || isBusy}
        comboboxProps={{ keepMounted: isReached }}
        onFocus={() => setIsReached(true)}
      />
      <Menu position="bottom-end">
        <Menu.Target>
          <ActionIcon variant="subtle" color="gray" aria-label={`${t('common.actions')}: ${displayName}`}>
            <IconDots size={16} aria-hidden />
          </ActionIcon>
        </Menu.Target>
        <Menu.Dropdown>
          <Menu.Item
            color="red"
            leftSection={<IconTrash size={16} aria-hidden />}
            disabled={isOwner}
            aria-label={`${t('settings.member.remove')}: ${displayName}`}
            onClick={() => onRemove(member.id, displayName)}
          >
            {t('settings.member.remove')}
          </Menu.Item>
        </Menu.Dropdown>
      </Menu>
    </div>
  );
});
