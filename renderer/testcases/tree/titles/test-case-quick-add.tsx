import { Button, TextInput } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { TitleForm } from './title-form.tsx';
import { useTitleField } from './use-title-field.ts';
import { maxTitleLength } from './use-title-form.ts';

type Props = {
  rowKey: string;
  /** Receives each title at once; the field is free for the next one. */
  onAdd: (title: string) => void;
  onClose: () => void;
};

/** How long the form stays open for the next title. */
const lingerTime = 1000;

/** Adds test cases by their titles, where they will stand. */
export function TestCaseQuickAdd({ rowKey, onAdd, onClose }: Props) {
  const { t } = useTranslation();
  const { input, error, fieldProps, take, giveUp } = useTitleField(rowKey, undefined);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(closing.current), []);

  function submit(): void {
    const field = input.current;
    if (!field) return;
    field.focus();
    const isLingering = closing.current !== undefined;
    clearTimeout(closing.current);
    closing.current = undefined;
    // Enter in the empty field asks for the next title, for which the form is open already.
    if (isLingering && !field.value) return;
    const title = take();
    if (title === undefined) return;
    field.value = '';
    onAdd(title);
    // At once, as a letter typed between the decision and the next drawing would go with the field.
    closing.current = setTimeout(() => !field.value && flushSync(onClose), lingerTime);
  }
  function cancel(): void {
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
        aria-label={t('testcases.editor.title')}
        placeholder={t('testcases.editor.titlePlaceholder')}
        maxLength={maxTitleLength}
        error={error && t(error)}
      />
      <Button size="xs" onClick={submit}>
        {t('common.add')}
      </Button>
      <Button size="xs" variant="default" onClick={cancel}>
        {t('common.cancel')}
      </Button>
    </TitleForm>
  );
}
