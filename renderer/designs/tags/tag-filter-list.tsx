/*
 * Renders a search field above a virtual list of tag rows and keeps both in step while the focus
 * stays in the field. Typed text goes through tagRows, which gives the matching tags and, when the
 * text is a new valid name, a last row for making it. Enter and a click both end in choose, which
 * toggles a known tag or first creates one and then toggles it by the name in the reply. The
 * chosen names belong to the parent: they come in as names and change only through onToggle.
 * Search text, highlight and pinned row are local state.
 */
import {
  ActionIcon,
  Button,
  Group,
  Loader,
  Text,
  TextInput,
  UnstyledButton,
  VisuallyHidden,
} from '@mantine/core';
import { IconCheck, IconPencil, IconPlus, IconX } from '@tabler/icons-react';
import { type KeyboardEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type RowList, VirtualRows } from '../../core/controls/rows/virtual-rows.tsx';
import { designTagNameSchema, type Tag, useTagMutations } from '../../core/data/designs/tags.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { hasName, isSameTag } from './chosen-names.ts';
import { type TagRow, tagRows } from './tag-rows.ts';

type Props = {
  projectId: string;
  tags: readonly Tag[];
  /**
   * The chosen names, compared by name and not by id.
   */
  names: readonly string[];
  /**
   * Once names reaches this length, rows that aren't chosen are disabled while chosen ones can
   * still be taken away. With maxTags 3 and three names, a fourth tag can't be picked until one is
   * removed.
   */
  maxTags: number;
  isLoading?: boolean;
  isError?: boolean;
  isRetrying?: boolean;
  onRetry?: () => void;
  onToggle: (name: string) => void;
  onEdit: (tag: Tag) => void;
  onClose: () => void;
};

const block = 'vostrel-workspace-tag-filter';
/**
 * One function for all renders, giving the same estimate in pixels for each row.
 */
const rowHeight = () => 34;

/** The project's tags to choose from; the focus stays in the search while the arrow keys move through them. */
export function TagFilterList({ projectId, tags, names, maxTags, onToggle, onEdit, ...list }: Props) {
  const { t } = useTranslation();
  const { create } = useTagMutations(projectId);
  const [search, setSearch] = useState('');
  // May point past the end after the rows shrink, so read current instead.
  const [highlighted, setHighlighted] = useState(0);
  // True once an arrow key has moved the highlight since the last typing. Only then does the
  // hidden status speak the highlighted name, so typing alone doesn't announce a row.
  const [hasMoved, setHasMoved] = useState(false);
  const rowList = useRef<RowList>(null);
  // Key of the row that the focus last entered, handed to VirtualRows as a pinned key. It isn't
  // cleared when the focus leaves.
  const [focusedKey, setFocusedKey] = useState<string>();
  // A tag that has just been made is added to what is chosen by then.
  const toggle = useRef(onToggle);
  // Without a dependency list this runs after each commit, so a reply that arrives late calls the
  // newest onToggle and not the one from the render that sent the request.
  useLayoutEffect(() => {
    toggle.current = onToggle;
  });

  // While the tags are loading or have failed, nobody can tell whether a name is new, so no row
  // for creating is offered.
  const isReady = !list.isLoading && !list.isError;
  const isCreating = create.isPending;
  const rows = useMemo(
    () => tagRows({ tags, search, names, maxTags, canCreate: isReady, isCreating }),
    [tags, search, names, maxTags, isReady, isCreating],
  );
  // Keeps the highlight inside the list: with highlighted 5 and three rows it is 2. With no rows
  // it is -1, which matches no row, and press returns before using it.
  const current = Math.min(highlighted, rows.length - 1);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each search begins at the top.
  useLayoutEffect(() => rowList.current?.toTop(), [search]);

  // Used by the field and by its clear button, so that both put the highlight back on the first
  // row.
  function type(text: string) {
    setSearch(text);
    setHighlighted(0);
    setHasMoved(false);
  }

  // A row without a tag is the one that creates. Disabled rows are refused here too, because Enter
  // reaches this without passing through the disabled button.
  function choose({ name, tag, disabled }: TagRow) {
    if (disabled) return;
    if (tag) return onToggle(name);
    // The search text stays while the request runs and is emptied on success alone, so a failed
    // name can be sent again.
    create.mutate(name, {
      onSuccess: (reply) => {
        // The next search may be typed by now.
        setSearch((typed) => (isSameTag(typed, name) ? '' : typed));
        toggle.current(reply.tag.name);
      },
    });
  }

  function press(event: KeyboardEvent) {
    // An Enter or arrow key that belongs to an input method's conversion must not choose or move
    // anything.
    if (event.nativeEvent.isComposing) return;
    // Undefined for keys other than the two arrows, and neither step is 0, so testing it for truth
    // is enough.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step && event.key !== 'Enter') return;
    // Stops the arrows from moving the text cursor and Enter from submitting a form around the
    // list, even when there are no rows.
    event.preventDefault();
    if (rows.length === 0) return;
    if (step) {
      // Adding the length keeps the sum from going negative, so the ends wrap. With four rows, up
      // from 0 gives (0 - 1 + 4) % 4 = 3, and down from 3 gives 8 % 4 = 0.
      const next = (current + step + rows.length) % rows.length;
      setHighlighted(next);
      setHasMoved(true);
      rowList.current?.reveal(rows[next]?.key ?? '');
    } else if (!event.repeat) choose(rows[current] as TagRow);
  }

  // Shown only when there are no rows and loading hasn't failed, so an invalid text that still
  // matches a tag gives no message.
  let note = t('workspace.tags.empty');
  const isInvalid = search !== '' && !designTagNameSchema.safeParse(search).success;
  if (list.isLoading) note = t('common.loading');
  else if (isInvalid) note = t('workspace.tags.invalid');

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the list from wherever the focus is in it.
    <div
      onKeyDown={(event) => {
        // Escape during a conversion is left to the input method. Otherwise it stops here, so that
        // handlers further out don't act on the same key.
        if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
        event.stopPropagation();
        list.onClose();
      }}
    >
      <Group justify="space-between" mb="xs">
        <Text size="sm" fw={600}>
          {t('workspace.tags.filter')}
        </Text>
        <Text size="xs" c="dimmed">
          {`${names.length} / ${maxTags}`}
        </Text>
      </Group>
      <TextInput
        data-autofocus
        aria-label={t('workspace.tags.selectOrCreate')}
        placeholder={t('workspace.tags.selectOrCreate')}
        value={search}
        onChange={({ currentTarget }) => type(currentTarget.value)}
        onKeyDown={press}
        rightSection={
          isCreating ? (
            <Loader size="xs" aria-label={t('common.loading')} />
          ) : (
            search && (
              <ActionIcon
                variant="subtle"
                color="gray"
                size="sm"
                aria-label={t('common.clearAll')}
                onClick={() => type('')}
              >
                <IconX size={14} aria-hidden />
              </ActionIcon>
            )
          )
        }
      />
      {list.isError && (
        <Group mt="xs" gap="xs" justify="space-between" wrap="nowrap">
          <Text size="sm" c="red">
            {t('workspace.tags.loadError')}
          </Text>
          <Button size="compact-xs" variant="light" loading={list.isRetrying} onClick={list.onRetry}>
            {t('common.retry')}
          </Button>
        </Group>
      )}
      {rows.length === 0 && !list.isError && (
        <Text role="status" size="sm" mt="xs" c={isInvalid && !list.isLoading ? 'red' : 'dimmed'}>
          {note}
        </Text>
      )}
      <VisuallyHidden role="status">{hasMoved && rows[current]?.name}</VisuallyHidden>
      <VirtualRows
        listRef={rowList}
        role="list"
        aria-label={t('workspace.tags.label')}
        areaProps={{ className: `${block}__rows` }}
        rows={rows}
        estimateHeight={rowHeight}
        pinnedKeys={[focusedKey]}
        renderRow={(row, index) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: it only notes where pointer and focus are.
          <div
            className={`${block}__row`}
            data-highlighted={index === current || undefined}
            onPointerMove={() => setHighlighted(index)}
            onFocus={() => setFocusedKey(row.key)}
          >
            <UnstyledButton
              className={`${block}__name`}
              tabIndex={-1}
              aria-pressed={row.tag && hasName(names, row.name)}
              disabled={row.disabled}
              onClick={() => choose(row)}
            >
              {row.tag ? (
                <IconCheck size={14} aria-hidden opacity={hasName(names, row.name) ? 1 : 0} />
              ) : (
                <IconPlus size={14} aria-hidden />
              )}
              <span title={row.name}>
                {row.tag ? row.name : t('workspace.tags.createOption', { name: row.name })}
              </span>
            </UnstyledButton>
            {row.tag && (
              <ActionIcon
                variant="subtle"
                color="gray"
                size="sm"
                aria-label={`${t('workspace.tags.edit')}: ${row.name}`}
                onClick={() => row.tag && onEdit(row.tag)}
              >
                <IconPencil size={14} aria-hidden />
              </ActionIcon>
            )}
          </div>
        )}
      />
    </div>
  );
}
