import { ActionIcon, TextInput, Tooltip } from '@mantine/core';
import { IconCheck, IconX } from '@tabler/icons-react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { TitleForm } from './title-form.tsx';
import { maxTitleLength, useTitleForm } from './use-title-form.ts';

type Props = { title: string; onSubmit: (title: string) => unknown; onCancel: () => void };

/** Renames a section or a test case in its row. */
export function InlineTitleEditor({ title, onSubmit, onCancel }: Props) {
  const { t } = useTranslation();
  const { input, isBusy, error, submit, cancel } = useTitleForm({ onSubmit, onClose: onCancel });
  return (
    <TitleForm input={input} onSubmit={submit} onCancel={cancel}>
      <TextInput
        ref={input}
        className="vostrel-testcase-tree__form-field"
        size="xs"
        aria-label={t('testcases.inlineEdit.inputAria', { title })}
        defaultValue={title}
        onFocus={({ target }) => target.value === title && target.select()}
        maxLength={maxTitleLength}
        disabled={isBusy}
        error={error && t(error)}
      />
      <Tooltip label={t('common.save')}>
        <ActionIcon variant="light" aria-label={t('common.save')} loading={isBusy} onClick={submit}>
          <IconCheck size={16} aria-hidden />
        </ActionIcon>
      </Tooltip>
      <Tooltip label={t('common.cancel')}>
        <ActionIcon
          variant="subtle"
          color="gray"
          aria-label={t('common.cancel')}
          disabled={isBusy}
          onClick={cancel}
        >
          <IconX size={16} aria-hidden />
        </ActionIcon>
      </Tooltip>
    </TitleForm>
  );
}
