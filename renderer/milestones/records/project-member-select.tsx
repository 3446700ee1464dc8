import { Avatar, Group, Select, type SelectProps, Text } from '@mantine/core';
import { useMemo, useState } from 'react';
import { useProjectMembers } from '../../core/data/projects/project-members.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useFirstOptions } from './use-first-options.ts';

type Props = Omit<SelectProps, 'data' | 'renderOption'> & {
  projectId: string;
  /** Names whoever is chosen but has left the project. */
  formerName?: string;
};

const none: never[] = [];

/** Picks one of a project's members by user id. */
export function ProjectMemberSelect(props: Props) {
  const { projectId, disabled, leftSection, placeholder, onFocus, formerName, ...select } = props;
  const { t } = useTranslation();
  const { data: members = none, isLoading, isSuccess } = useProjectMembers(projectId);
  // A list has one in each row, and until somebody comes to it, it need only know whom it shows.
  const [isUsed, setIsUsed] = useState(false);
  const people = useMemo(() => {
    const offered = isUsed ? members : members.filter(({ user }) => user.id === select.value);
    return new Map(offered.map(({ user }) => [user.id, user]));
  }, [members, isUsed, select.value]);
  const formerId = isSuccess && formerName && !people.has(select.value ?? '') ? select.value : null;
  const options = useMemo(() => {
    const offered = [...people.values()].map(({ id, name, email }) => ({ value: id, label: name || email }));
    return formerId && formerName ? [{ value: formerId, label: formerName }, ...offered] : offered;
  }, [people, formerId, formerName]);
  const firstOptions = useFirstOptions(options, select.value);
  const picture = people.get(select.value ?? '')?.profileImageUrl;
  return (
    <Select
      {...select}
      {...firstOptions}
      // Wider than the field, or addresses that tell namesakes apart would be cut off.
      comboboxProps={{ width: 300, position: 'bottom-end', ...select.comboboxProps }}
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
