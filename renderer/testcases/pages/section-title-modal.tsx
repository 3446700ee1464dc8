import { Alert, Button, Group, Stack, TextInput } from '@mantine/core';
import { useEffect } from 'react';
import { useTranslation } from '../../core/language/use-translation.ts';
import { isComposing, maxTitleLength, useTitleForm } from '../tree/titles/use-title-form.ts';

type Props = {
  initialTitle?: string;
  /** A note above the field. */
  description?: string;
  submitLabel: string;
  /** Receives the trimmed title. While its promise is pending the form is busy; after a failure it stays open. */
  onSubmit: (title: string) => unknown;
  onCancel: () => void;
};

/** What stands in the dialog in which a section gets its title. */
export function SectionTitleModal(props: Props) {
  const { initialTitle = '', description, submitLabel, onSubmit, onCancel } = props;
  const { t } = useTranslation();
  const { input, isBusy, error, submit } = useTitleForm({ onSubmit, onClose: () => {} });

  useEffect(() => {
    if (!input.current) return;
    input.current.value = initialTitle;
    input.current.select();
  }, [input, initialTitle]);

  return (
    <Stack>
      {description && <Alert>{description}</Alert>}
      <TextInput
        ref={input}
        data-autofocus
        label={t('testcases.section.name')}
        placeholder={t('testcases.section.namePlaceholder')}
        defaultValue={initialTitle}
        maxLength={maxTitleLength}
        disabled={isBusy}
        error={error && t(error)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          event.preventDefault();
          if (!isComposing(event) && !event.repeat) void submit();
        }}
      />
      <Group justify="flex-end" gap="xs">
        <Button variant="default" disabled={isBusy} onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button loading={isBusy} onClick={submit}>
          {submitLabel}
        </Button>
      </Group>
    </Stack>
  );
}
