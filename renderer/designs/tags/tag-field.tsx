import { Button, Group, MultiSelect, Text } from '@mantine/core';
import { useImperativeHandle, useRef } from 'react';
import { notePlace } from '../../core/controls/focus/held-focus.ts';
import { MAX_DESIGN_TAGS } from '../../core/data/designs/design-tag-filter.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesignTagPickerProps } from './design-tag-picker-props.ts';
import './tag-field.css';
import { isInvalidName } from './tag-options.ts';
import { useTagChoice } from './use-tag-choice.ts';

/** The tags of a design as a field of a form. */
export function TagField(props: DesignTagPickerProps) {
  const { disabled = false, error, typedTag } = props;
  const { t } = useTranslation();
  const { list, search, setSearch, chooseTyped, isCreating, options, shownOptions, selection, change } =
    useTagChoice(props);
  const field = useRef<HTMLInputElement>(null);
  useImperativeHandle(typedTag, () => ({
    choose: async () => {
      const isStillThere = notePlace();
      const isChosen = await chooseTyped();
      if (!isChosen && isStillThere()) field.current?.focus();
      return isChosen;
    },
    focus: () => field.current?.focus(),
  }));
  const isLeaving = useRef(false);
  // A chosen tag whose name isn't known yet shows as "…" and not by its id.
  const unread = selection.filter((id) => !options.some(({ value }) => value === id));

  const invalid = isInvalidName(search) ? t('workspace.tags.invalid') : undefined;
  return (
    <div>
      <MultiSelect
        label={props.label ?? t('workspace.tags.label')}
        placeholder={
          selection.length === 0 ? (props.placeholder ?? t('workspace.tags.selectOrCreate')) : undefined
        }
        // The message covers the help text, so that nothing below moves while somebody is about to press it.
        description={
          <span className="vostrel-tag-field__help">
            <span data-covered={invalid && true}>{props.description ?? t('workspace.tags.projectHelp')}</span>
            {invalid && <span className="vostrel-tag-field__invalid">{invalid}</span>}
          </span>
        }
        data={[...options, ...unread.map((value) => ({ value, label: '…' }))]}
        filter={() => shownOptions}
        value={selection}
        onChange={change}
        maxValues={MAX_DESIGN_TAGS}
        // What could not be added stays typed.
        onMaxValues={() => setSearch(search)}
        searchable
        searchValue={search}
        onSearchChange={(text) => {
          // The widget empties its field when the focus leaves it.
          if (!isLeaving.current) setSearch(text);
          isLeaving.current = false;
        }}
        onBlur={() => {
          isLeaving.current = true;
        }}
        ref={field}
        maxLength={40}
        // After a choice nothing is highlighted, or a second Enter would take the first tag along.
        selectFirstOptionOnChange={search !== '' && shownOptions.length > 0}
        onKeyDown={(event) => {
          // Enter chooses here; it must not save the form before the tag is in it.
          if (event.key === 'Enter') event.preventDefault();
        }}
        openOnFocus={false}
        clearable
        clearButtonProps={{ 'aria-label': t('common.clearAll') }}
        // An empty list would cover the message about the name.
        nothingFoundMessage={invalid ? undefined : t('workspace.tags.selectOrCreate')}
        disabled={disabled || !list.isSuccess}
        loading={list.isLoading || isCreating}
        error={list.isError ? undefined : (error ?? invalid !== undefined)}
      />
      {list.isError && (
        <Group mt="xs" gap="xs" justify="space-between" wrap="nowrap">
          <Text size="sm" c="red" role="alert">
            {error ?? t('workspace.tags.loadError')}
          </Text>
          <Button
            flex="none"
            variant="default"
            size="compact-sm"
            loading={list.isFetching}
            onClick={() => void list.refetch()}
          >
            {t('common.retry')}
          </Button>
        </Group>
      )}
    </div>
  );
}
