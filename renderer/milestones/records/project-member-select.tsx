import { Avatar, Group, Select, type SelectProps, Text } from '@mantine/core';
import { useState } from 'react';
import { useProjectMembers } from '../../core/data/projects/project-members.ts';
import { useTranslation } from '../../core/language/use-translation.ts';

type Props = Omit<SelectProps, 'data' | 'renderOption'> & { projectId: string };

/** Picks one of a project's members by user id. */
export function ProjectMemberSelect(props: Props) {
  const { projectId, disabled, leftSection, placeholder, onFocus, ...select } = props;
  const { t } = useTranslation();
  const { data: members = [], isLoading } = useProjectMembers(projectId);
  // A list has one in each row, and until somebody comes to it, it need only know whom it shows.
  const [isUsed, setIsUsed] = useState(false);
  const offered = isUsed ? members : members.filter(({ user }) => user.id === select.value);
  const people = new Map(offered.map(({ user }) => [user.id, user]));
  const picture = people.get(select.value ?? '')?.profileImageUrl;
  return (
    <Select
      {...select}
      data={[...people.values()].map(({ id, name, email }) => ({ value: id, label: name || email }))}
      onFocus={(event) => {
        setIsUsed(true);
        onFocus?.(event);
      }}
      disabled={disabled || isLoading}
      placeholder={isLoading ? t('common.loading') : placeholder}
      leftSection={picture ? <Avatar src={picture} size={16} alt="" /> : leftSection}
      renderOption={({ option }) => {
        const person = people.get(option.value);
        return (
          <Group gap="xs" wrap="nowrap" miw={0}>
            <Avatar src={person?.profileImageUrl} name={option.label} size={24} alt="" />
            <div style={{ minWidth: 0 }}>
              <Text size="sm" fw={600} truncate>
                {option.label}
              </Text>
              {person?.name && (
                <Text size="xs" c="dimmed" truncate>
                  {person.email}
                </Text>
              )}
            </div>
          </Group>
        );
      }}
    />
  );
}
