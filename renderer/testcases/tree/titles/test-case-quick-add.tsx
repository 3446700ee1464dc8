import { Button, TextInput } from '@mantine/core';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { TitleForm } from './title-form.tsx';
import { maxTitleLength } from './use-title-form.ts';
import { useTitleQueue } from './use-title-queue.ts';

type Props = { onSubmit: (title: string) => unknown; onCancel: () => void };

/** Adds test cases by their titles, where they will stand. */
export function TestCaseQuickAdd({ onSubmit, onCancel }: Props) {
  const { t } = useTranslation();
  const { input, isBusy, waiting, error, submit, cancel } = useTitleQueue({ onSubmit, onClose: onCancel });
  return (
    <TitleForm input={input} onSubmit={submit} onCancel={cancel}>
      <TextInput
        ref={input}
        className="vostrel-testcase-tree__form-field"
        size="xs"
        aria-label={t('testcases.editor.title')}
        placeholder={t('testcases.editor.titlePlaceholder')}
        maxLength={maxTitleLength}
        description={waiting.length > 0 && waiting.join(' · ')}
        inputWrapperOrder={['input', 'description', 'error']}
        error={error && t(error)}
      />
      <Button size="xs" loading={isBusy} onClick={submit}>
        {t('common.add')}
      </Button>
      <Button size="xs" variant="default" disabled={isBusy} onClick={cancel}>
        {t('common.cancel')}
      </Button>
    </TitleForm>
  );
}
