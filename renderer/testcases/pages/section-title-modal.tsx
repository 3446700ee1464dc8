import { Alert, Button, Group, Stack, TextInput } from '@mantine/core';
import { useEffect, useState } from 'react';
import { useLeaveForms, useUnsavedWork } from '../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useKeptWork } from '../../core/session/kept-work.ts';
import { isComposing, maxTitleLength, useTitleForm } from '../tree/titles/use-title-form.ts';

type Props = {
  /** Says which title it is, so that what was typed when the session ended comes back to the same form. */
  name: string;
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
  const { name, initialTitle = '', description, submitLabel, onSubmit, onCancel } = props;
  const { t } = useTranslation();
  const leaveForm = useLeaveForms();
  const { input, isBusy, error, submit } = useTitleForm({ onSubmit });
  const kept: string | undefined = useKeptWork(`section title ${name}`, (): string | undefined =>
    isTyped ? input.current?.value : undefined,
  );
  const [isTyped, setIsTyped] = useState(kept !== undefined);
  useUnsavedWork(isTyped);
  useEffect(() => input.current?.select(), [input]);

  return (
    <Stack>
      {description && <Alert>{description}</Alert>}
      <TextInput
        ref={input}
        data-autofocus
        label={t('testcases.section.name')}
        placeholder={t('testcases.section.namePlaceholder')}
        defaultValue={kept ?? initialTitle}
        onInput={({ currentTarget }) => setIsTyped(currentTarget.value !== initialTitle)}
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
        <Button variant="default" disabled={isBusy} onClick={() => leaveForm(onCancel)}>
          {t('common.cancel')}
        </Button>
        <Button loading={isBusy} onClick={submit}>
          {submitLabel}
        </Button>
      </Group>
    </Stack>
  );
}
