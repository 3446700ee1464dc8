/*
 * Shows a text field with save and cancel buttons in place of a row's title. The field hook
 * supplies the text, any half-typed title from before and the record as first seen, and TitleForm
 * routes Enter and Escape to the same two functions as the buttons. Both ways out settle the
 * half-typed text before they close the form.
 */
import { ActionIcon, TextInput, Tooltip } from '@mantine/core';
import { IconCheck, IconX } from '@tabler/icons-react';
import { holdSecondEnter } from '../../../core/controls/focus/hold-enter.ts';
import { inOneForm } from '../../../core/language/one-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { TitleForm } from './title-form.tsx';
import { useTitleField } from './use-title-field.ts';
import { maxTitleLength } from './use-title-form.ts';

type Titled = { id: string; title: string };

type Props<Item extends Titled> = {
  item: Item;
  /** Receives a title that differs, with the item as the user saw it. */
  onRename: (seen: Item, title: string) => void;
  onClose: () => void;
};

/** Renames a section or a test case in its row. */
export function InlineTitleEditor<Item extends Titled>({ item, onRename, onClose }: Props<Item>) {
  const { t } = useTranslation();
  const { input, error, seen, fieldProps, take, giveUp } = useTitleField(item.id, item);

  function submit(): void {
    const title = take();
    // The title was refused: take() has set the error, and the form stays open with its text.
    if (title === undefined) return;
    // take() answers a trimmed title in one form, so the old one is treated alike. A stored "Login
    // " that is saved untouched gives "Login" on both sides and sends nothing.
    if (title !== inOneForm(seen.title.trim())) onRename(seen, title);
    // The second half of a double Enter would open the row, which has the focus then.
    holdSecondEnter();
    onClose();
  }
  function cancel(): void {
    // Without this the abandoned text would be back the next time this row is renamed.
    giveUp();
    onClose();
  }
  return (
    <TitleForm input={input} onSubmit={submit} onCancel={cancel}>
      <TextInput
        {...fieldProps}
        ref={input}
        className="vostrel-testcase-tree__form-field"
        size="xs"
        aria-label={t('testcases.inlineEdit.inputAria', { title: seen.title })}
        onFocus={({ target }) => target.value === seen.title && target.select()}
        maxLength={maxTitleLength}
        error={error && t(error)}
      />
      <Tooltip label={t('common.save')}>
        <ActionIcon variant="light" aria-label={t('common.save')} onClick={submit}>
          <IconCheck size={16} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <Tooltip label={t('common.cancel')}>
        <ActionIcon variant="subtle" color="gray" aria-label={t('common.cancel')} onClick={cancel}>
          <IconX size={16} aria-hidden />
        </ActionIcon>
      </Tooltip>
    </TitleForm>
  );
}
