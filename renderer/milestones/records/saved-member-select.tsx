import { Loader } from '@mantine/core';
import { type ComponentProps, useState } from 'react';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { showSavedNotice } from '../show-saved-notice.ts';
import { ProjectMemberSelect } from './project-member-select.tsx';

type Props = Omit<ComponentProps<typeof ProjectMemberSelect>, 'onChange' | 'value'> & {
  value: string | null;
  /** Tells of a failure by itself. */
  onSave: (memberId: string | null) => Promise<unknown>;
  savedNotice: { title: string; message: string };
};

/** Saves a member as soon as one is chosen. The choice shows at once, and a refusal brings the stored one back. */
export function SavedMemberSelect({ value, onSave, savedNotice, ...select }: Props) {
  const [choice, setChoice] = useState<{ id: string | null }>();
  const shown = choice ? choice.id : value;

  async function save(id: string | null): Promise<void> {
    if (id === shown) return;
    const own = { id };
    setChoice(own);
    const isSaved = await awaitSuccess(onSave(id));
    setChoice((latest) => (latest === own ? undefined : latest));
    if (isSaved) showSavedNotice(savedNotice);
  }

  return (
    <ProjectMemberSelect
      {...select}
      searchable
      clearable
      allowDeselect={false}
      value={shown}
      onChange={(id) => void save(id)}
      rightSection={choice && <Loader size={14} />}
    />
  );
}
