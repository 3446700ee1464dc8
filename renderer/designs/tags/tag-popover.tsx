/*
 * Shows a round button whose dropdown holds a search field and the project's tags, and hands each
 * pick straight on to the parent. The data side lives in useTagChoice: it filters the options,
 * adds the one for a new name and turns a changed selection into onChange or a request for a new
 * tag. This component keeps the Mantine combobox store in step with it, mainly by moving the
 * highlight when the search changes or an option is picked. Keys pass through pressKey before the
 * combobox sees them.
 */
import {
  ActionIcon,
  Button,
  Combobox,
  FocusTrap,
  Loader,
  Text,
  Tooltip,
  useCombobox,
  VisuallyHidden,
} from '@mantine/core';
import { IconCheck, IconPlus } from '@tabler/icons-react';
import { type KeyboardEvent, useEffect, useId } from 'react';
import { MAX_DESIGN_TAGS } from '../../core/data/designs/design-tag-filter.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import type { DesignTagPickerProps } from './design-tag-picker-props.ts';
import { isInvalidName } from './tag-options.ts';
import { useTagChoice } from './use-tag-choice.ts';
import './tag-popover.css';

const part = (name: string) => `vostrel-tag-popover__${name}`;

/** A button that opens the project's tags; each choice applies at once. */
export function TagPopover(props: DesignTagPickerProps) {
  // The two ways of being disabled differ. A disabledReason really disables the button and makes
  // the span around it focusable, so that the reason can be reached, while disabled alone is only
  // announced and is enforced in the handlers.
  const { disabled = false, disabledReason, error } = props;
  const { t } = useTranslation();
  const reasonId = useId();
  const { list, search, setSearch, isCreating, shownOptions, selection, change } = useTagChoice(props);
  const combobox = useCombobox();
  // Taken out of the store so that the effect below can depend on the one function it calls and
  // not on the whole store object.
  const { selectFirstOption, resetSelectedOption, updateSelectedOptionIndex } = combobox;
  // The selection includes a selected tag that is still being made, so that tag already counts
  // towards the limit.
  const isFull = selection.length >= MAX_DESIGN_TAGS;

  const hasOptions = shownOptions.length > 0;
  // Enter takes the first match after a search. hasOptions is a dependency because options may
  // arrive after the text was typed; with an empty search nothing is highlighted here.
  useEffect(() => {
    if (search && hasOptions) selectFirstOption();
  }, [search, hasOptions, selectFirstOption]);

  const isWaiting = disabled || isCreating;

  const choose = (id: string) => {
    // While waiting, options are marked only with aria-disabled and still submit, so this line is
    // what refuses them.
    if (isWaiting) return;
    // After a search the whole list comes back, where a second Enter would undo the choice.
    if (search) resetSelectedOption();
    // In the store's terms 'selected' is the highlighted option; chosen tags are the active ones.
    updateSelectedOptionIndex('selected');
    // Passes the whole next selection and not the difference: with a and b chosen, picking b gives
    // [a] and picking c gives [a, b, c]. The option for a new name goes the same way, and change
    // recognises its special value and makes the tag.
    change(selection.includes(id) ? selection.filter((chosen) => chosen !== id) : [...selection, id]);
  };

  // The usual list, replaced below by a loader or by the failure with its retry button. The search
  // field stays in all three cases.
  let content = (
    <Combobox.Options className={part('options')} aria-multiselectable aria-label={t('workspace.tags.label')}>
      {shownOptions.length === 0 && <Combobox.Empty>{t('workspace.tags.empty')}</Combobox.Empty>}
      {shownOptions.map(({ value, label }) => {
        const isSelected = selection.includes(value);
        return (
          <Combobox.Option
            key={value}
            value={value}
            active={isSelected}
            aria-selected={isSelected}
            disabled={isFull && !isSelected}
            // While waiting they only look disabled, so that the arrow keys still reach them and the highlight stays.
            aria-disabled={isWaiting || (isFull && !isSelected)}
          >
            <span className={part('option')}>
              <span title={label}>{label}</span>
              {isSelected && <IconCheck size={16} aria-hidden />}
            </span>
          </Combobox.Option>
        );
      })}
    </Combobox.Options>
  );
  if (list.isLoading) content = <Loader size="sm" m="sm" aria-label={t('common.loading')} />;
  else if (list.isError)
    content = (
      <div className={part('failure')}>
        <Text size="sm" c="red" role="alert">
          {t('workspace.tags.loadError')}
        </Text>
        <Button
          variant="default"
          size="compact-sm"
          loading={list.isFetching}
          onClick={() => void list.refetch()}
        >
          {t('common.retry')}
        </Button>
      </div>
    );

  // An error from the parent takes precedence over the message about the name. Blank text counts
  // as no name yet and not as an invalid one.
  const problem = error ?? (isInvalidName(search) ? t('workspace.tags.invalid') : undefined);
  // Runs in the capture phase, before the handlers of the field and the combobox, which is why
  // stopping the event here keeps it from them.
  const pressKey = (event: KeyboardEvent) => {
    const { isComposing } = event.nativeEvent;
    // Escape drops the typed text and sends the focus back to the button. The event isn't stopped,
    // so the combobox still receives it.
    if (event.key === 'Escape' && !isComposing) {
      setSearch('');
      combobox.focusTarget();
    }
    // A key that is held down chooses once, and one that only ends a conversion neither chooses nor closes.
    if (isComposing || (event.key === 'Enter' && event.repeat)) event.stopPropagation();
  };
  // React passes events along the component tree, so this div also gets the keys from a dropdown
  // that is rendered in a portal.
  return (
    <div className={part('keys')} onKeyDownCapture={pressKey}>
      <Combobox
        store={combobox}
        onOptionSubmit={choose}
        width={320}
        position="bottom-end"
        keepMounted={false}
      >
        <Tooltip
          label={disabledReason ?? t('workspace.tags.add')}
          disabled={combobox.dropdownOpened}
          events={{ hover: true, focus: true, touch: false }}
          multiline
          maw={320}
        >
          <span
            className={part('trigger')}
            {...(disabledReason && { role: 'group', tabIndex: 0, 'aria-describedby': reasonId })}
          >
            <Combobox.Target targetType="button" withKeyboardNavigation={false}>
              <ActionIcon
                variant="light"
                radius="xl"
                aria-label={t('workspace.tags.add')}
                aria-busy={isCreating}
                disabled={Boolean(disabledReason)}
                // A button that is disabled for a moment would lose the focus.
                aria-disabled={disabled}
                onClick={() => {
                  // A picker that becomes disabled while open can still be closed with its button,
                  // but not opened again.
                  if (disabled && !combobox.dropdownOpened) return;
                  combobox.toggleDropdown();
                }}
              >
                {isCreating ? <Loader size={14} /> : <IconPlus size={16} aria-hidden />}
              </ActionIcon>
            </Combobox.Target>
            {disabledReason && <VisuallyHidden id={reasonId}>{disabledReason}</VisuallyHidden>}
          </span>
        </Tooltip>
        <Combobox.Dropdown data-design-selection-preserve>
          <FocusTrap>
            <div>
              <Combobox.Search
                data-autofocus
                value={search}
                onChange={({ currentTarget }) => {
                  setSearch(currentTarget.value);
                  // The old highlight may belong to an option that the new text filters out. The
                  // effect above then highlights the first match, unless the field is now empty.
                  resetSelectedOption();
                }}
                placeholder={t('workspace.tags.selectOrCreate')}
                aria-label={t('workspace.tags.label')}
              />
              <Text className={part('note')} size="xs" c="dimmed">
                {t('workspace.tags.inlineHelp')}
              </Text>
              {content}
              {problem && (
                <Text className={part('note')} size="xs" c="red" role="alert">
                  {problem}
                </Text>
              )}
              {isFull && (
                <Text className={part('note')} size="xs" c="dimmed" role="status">
                  {t('workspace.tags.limit')}
                </Text>
              )}
            </div>
          </FocusTrap>
        </Combobox.Dropdown>
      </Combobox>
    </div>
  );
}
