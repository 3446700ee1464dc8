/*
 * Shows a one-field form for a new test case's title, with the busy state, the error and the
 * submitting itself left to useTitleForm. Both the cancel button and Escape end in the same
 * cancel.
 */
import { Button, TextInput } from '@mantine/core';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isComposing, maxTitleLength, useTitleForm } from './use-title-form.ts';

type Props = { onSubmit: (title: string) => unknown; onCancel: () => void };

/** Adds a test case by its title, where it will stand. */
export function TestCaseQuickAdd({ onSubmit, onCancel }: Props) {
  const { t } = useTranslation();
  const { input, isBusy, error, submit, cancel } = useTitleForm({ onSubmit, onClose: onCancel });
  return (
    <form
      className="vostrel-testcase-tree__form"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page.
        event.preventDefault();
        void submit();
      }}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        // Keys stay inside the form. The tree's key handler ignores text fields but not buttons,
        // so an arrow key on the add button could otherwise move the focus to another row.
        event.stopPropagation();
        // During text composition, Escape belongs to the input method and must not close the form.
        if (event.key !== 'Escape' || isComposing(event)) return;
        event.preventDefault();
        cancel();
      }}
    >
      <TextInput
        ref={input}
        className="vostrel-testcase-tree__form-field"
        size="xs"
        aria-label={t('testcases.editor.title')}
        placeholder={t('testcases.editor.titlePlaceholder')}
        maxLength={maxTitleLength}
        disabled={isBusy}
        error={error && t(error)}
      />
      <Button type="submit" size="xs" loading={isBusy}>
        {t('common.add')}
      </Button>
      <Button size="xs" variant="default" disabled={isBusy} onClick={cancel}>
        {t('common.cancel')}
      </Button>
    </form>
  );
}
