import { useLayoutEffect, useRef, useState } from 'react';
import { MAX_DESIGN_TAGS } from '../../core/data/designs/design-tag-filter.ts';
import {
  CREATE_TAG_OPTION_VALUE,
  type Tag,
  useProjectTags,
  useTagMutations,
} from '../../core/data/designs/tags.ts';
import { awaitSuccess } from '../../core/forms/await-success.ts';
import { useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isSameTag } from './chosen-names.ts';
import type { DesignTagPickerProps } from './design-tag-picker-props.ts';
import { matchTags, newTagName, type PendingTag, type TagOption } from './tag-options.ts';

const noTags: Tag[] = [];

/** What a tag picker offers and has chosen. Choosing a new name makes the tag at once, before anything else is saved. */
export function useTagChoice(props: DesignTagPickerProps) {
  const { projectId, value, disabled = false } = props;
  const { t } = useTranslation();
  const list = useProjectTags(projectId);
  const { create } = useTagMutations(projectId);
  const [search, setSearch] = useState('');
  const [pending, setPending] = useState<PendingTag | null>(null);
  const tags = list.data ?? noTags;
  useUnsavedWork(search.trim() !== '');

  // A tag is ready some time after it was asked for, and is added to what is chosen by then.
  const now = useRef({ props, pending, received: value, chosen: value });
  useLayoutEffect(() => {
    Object.assign(now.current, { props, pending });
    if (!isSameList(now.current.received, value))
      Object.assign(now.current, { received: value, chosen: value });
  });

  const newName = list.isSuccess && !pending ? newTagName(search, tags) : undefined;
  const options: TagOption[] = tags.map(({ id, name }) => ({ value: id, label: name }));
  if (pending) options.push({ value: pending.id, label: pending.name });
  if (newName)
    options.push({
      value: CREATE_TAG_OPTION_VALUE,
      label: t('workspace.tags.createOption', { name: newName }),
    });

  const report = (ids: string[]) => {
    now.current.chosen = ids;
    now.current.props.onChange(ids);
  };

  /** Answers whether the tag was made; a name that was refused returns to the field. */
  async function make(name: string): Promise<boolean> {
    setSearch('');
    setPending({ id: `pending-tag:${crypto.randomUUID()}`, name, isSelected: true });
    now.current.props.onPendingChange?.(true);
    const isMade = await awaitSuccess(
      create.mutateAsync(name).then(({ tag }) => {
        const { chosen } = now.current;
        if (now.current.pending?.isSelected && !chosen.includes(tag.id)) report([...chosen, tag.id]);
      }),
    );
    // The next name may be on its way into the field.
    if (!isMade) setSearch((typed) => typed || name);
    setPending(null);
    now.current.props.onPendingChange?.(false);
    return isMade;
  }

  /** Chooses what is typed, as if its option had been picked; answers false when it can't be a tag. */
  async function chooseTyped(): Promise<boolean> {
    if (search.trim() === '') return true;
    const known = tags.find(({ name }) => isSameTag(name, search));
    if (value.length >= MAX_DESIGN_TAGS && !value.includes(known?.id ?? '')) return false;
    if (newName) return make(newName);
    if (!known) return false;
    if (!value.includes(known.id)) report([...value, known.id]);
    setSearch('');
    return true;
  }

  function change(next: readonly string[]): void {
    if (disabled) return;
    const ids = next.filter((id) => id !== pending?.id && id !== CREATE_TAG_OPTION_VALUE);
    if (!next.includes(CREATE_TAG_OPTION_VALUE)) {
      if (pending) setPending({ ...pending, isSelected: next.includes(pending.id) });
      report(ids);
      setSearch('');
    } else if (newName && value.length < MAX_DESIGN_TAGS) {
      report(ids);
      void make(newName);
    }
  }

  return {
    list,
    search,
    setSearch,
    chooseTyped,
    isCreating: pending !== null,
    options,
    shownOptions: matchTags(options, search),
    selection: pending?.isSelected ? [...value, pending.id] : [...value],
    change,
  };
}

const isSameList = (list: readonly string[], other: readonly string[]) =>
  list.length === other.length && list.every((id, index) => id === other[index]);
