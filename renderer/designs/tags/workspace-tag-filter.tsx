/*
 * Shows the tag filter of a workspace as a row of chips and a button that opens a popover for
 * choosing tags. The chosen names are held by the parent, and each change hands it a complete new
 * list. Tags are loaded here once and passed to both the list in the popover and the edit modal.
 * The modal stands beside the popover and has its own state, so the popover can close while a tag
 * is being edited. Whatever removes the focused element has to put the focus somewhere that
 * remains, which is the filter button.
 */
import { ActionIcon, Pill, Popover, Text, Tooltip, UnstyledButton } from '@mantine/core';
import { IconFilter, IconTag } from '@tabler/icons-react';
import { useRef, useState } from 'react';
import { MAX_DESIGN_TAGS } from '../../core/data/designs/design-tag-filter.ts';
import { type Tag, useProjectTags } from '../../core/data/designs/tags.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptPlace } from '../../core/session/kept-work.ts';
import { toggleName } from './chosen-names.ts';
import { TagEditModal } from './tag-edit-modal.tsx';
import { TagFilterList } from './tag-filter-list.tsx';
import './workspace-tag-filter.css';

type Props = {
  projectId: string;
  /**
   * Names and not ids, in the order in which the chips appear. Each serves as a React key, so they
   * must be distinct.
   */
  selectedTagNames: readonly string[];
  /**
   * Receives the full list that replaces the old one; an empty list means no filter.
   */
  onTagFilterChange: (names: string[]) => void;
};

const block = 'vostrel-workspace-tag-filter';
/**
 * One shared array for the time without data. A new [] in each render would look like changed tags
 * to TagFilterList and make it work out its rows again each time.
 */
const noTags: Tag[] = [];

/** Narrows the workspace to designs with any of the chosen tags. */
export function WorkspaceTagFilter({ projectId, selectedTagNames: names, onTagFilterChange }: Props) {
  const { t } = useTranslation();
  const { data: tags = noTags, isLoading, isError, isRefetching, refetch } = useProjectTags(projectId);
  const [isOpen, setIsOpen] = useState(false);
  // The tag in the edit modal, or null when none is being edited.
  const [editedTag, setEditedTag] = useKeptPlace<Tag | null>('edited tag', null);
  // The filter button, the one control here that is rendered whether or not tags are chosen, and
  // so a lasting place for the focus.
  const opener = useRef<HTMLButtonElement>(null);

  // For closing from inside the list by Escape. A dismissal by the popover itself only hides it
  // and leaves the focus alone, as the user may have pressed something else.
  const close = () => {
    setIsOpen(false);
    opener.current?.focus();
  };

  // Seen only while no tag is chosen, as the chips take its place. A failure hides the text for
  // loading.
  let summary = `${t('workspace.tags.all')} (${t('workspace.tags.filter')})`;
  if (isError) summary = t('workspace.tags.loadError');
  else if (isLoading) summary = t('common.loading');

  // The popover's own Escape handling is off because TagFilterList handles that key: it ignores
  // Escape during a conversion and calls close, which also returns the focus.
  return (
    <>
      <Popover
        opened={isOpen}
        onDismiss={() => setIsOpen(false)}
        position="bottom-end"
        offset={6}
        width={280}
        trapFocus
        closeOnEscape={false}
      >
        <Popover.Target>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is no row of chips. */}
          <div
            className={block}
            role="group"
            aria-label={t('workspace.tags.filter')}
            data-design-selection-preserve
          >
            <IconTag className={`${block}__icon`} size={16} aria-hidden />
            {names.length === 0 ? (
              <UnstyledButton
                className={`${block}__summary`}
                tabIndex={-1}
                onClick={() => setIsOpen((isShown) => !isShown)}
              >
                {summary}
              </UnstyledButton>
            ) : (
              <div className={`${block}__chips`}>
                {names.map((name) => (
                  <Tooltip key={name} label={name} openDelay={300}>
                    <Pill
                      className={`${block}__chip`}
                      withRemoveButton
                      onRemove={() => {
                        // Leaves the order of the others as it was: removing b from [a, b, c]
                        // gives [a, c].
                        onTagFilterChange(names.filter((other) => other !== name));
                        // The pressed remove button disappears with its chip, and the focus would
                        // be lost along with it.
                        opener.current?.focus();
                      }}
                      removeButtonProps={{
                        'aria-label': t('workspace.tags.removeFilter', { name }),
                        'aria-hidden': false,
                        tabIndex: 0,
                      }}
                    >
                      {name}
                    </Pill>
                  </Tooltip>
                ))}
                <UnstyledButton
                  className={`${block}__clear`}
                  onClick={() => {
                    onTagFilterChange([]);
                    // Clearing takes away this button too, so the focus moves on to the one that
                    // stays.
                    opener.current?.focus();
                  }}
                >
                  <Text size="xs">{t('common.clearAll')}</Text>
                </UnstyledButton>
              </div>
            )}
            <Tooltip label={t('workspace.tags.filter')}>
              <ActionIcon
                ref={opener}
                variant={names.length > 0 ? 'light' : 'subtle'}
                color={names.length > 0 ? undefined : 'gray'}
                aria-label={t('workspace.tags.filter')}
                aria-haspopup="dialog"
                aria-expanded={isOpen}
                onClick={() => setIsOpen((isShown) => !isShown)}
                onKeyDown={(event) => {
                  // Arrow down only ever opens, unlike a click, which toggles.
                  if (event.key !== 'ArrowDown') return;
                  // Keeps the page from scrolling on the same key press.
                  event.preventDefault();
                  setIsOpen(true);
                }}
              >
                <IconFilter size={16} aria-hidden />
              </ActionIcon>
            </Tooltip>
          </div>
        </Popover.Target>
        <Popover.Dropdown p="sm" aria-label={t('workspace.tags.filter')} data-design-selection-preserve>
          <TagFilterList
            projectId={projectId}
            tags={tags}
            names={names}
            maxTags={MAX_DESIGN_TAGS}
            isLoading={isLoading}
            isError={isError}
            isRetrying={isRefetching}
            onRetry={() => refetch()}
            onToggle={(name) => onTagFilterChange(toggleName(names, name, MAX_DESIGN_TAGS))}
            onEdit={(tag) => {
              // Hides the popover without calling close, which would pull the focus to the filter
              // button just as the modal is about to open.
              setIsOpen(false);
              setEditedTag(tag);
            }}
            onClose={close}
          />
        </Popover.Dropdown>
      </Popover>
      <TagEditModal
        tag={editedTag}
        projectId={projectId}
        existingTags={tags}
        onClose={() => setEditedTag(null)}
      />
    </>
  );
}
