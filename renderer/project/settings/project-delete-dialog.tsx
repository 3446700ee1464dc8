import { Alert, Button, Group, Stack, TextInput } from '@mantine/core';
import { IconTrash } from '@tabler/icons-react';
import { type FormEvent, useState } from 'react';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ProjectDeleteConfirmation } from './project-delete-confirmation.tsx';

type FormProps = {
  title: string;
  isDeleting: boolean;
  onClose: () => void;
  /** Called with the title, which the service compares once more. */
  onConfirm: (confirmationTitle: string) => void;
};

/** Asks for the project's title before the project is deleted. The dialog stays open while the deletion runs. */
export function ProjectDeleteDialog({ opened, ...props }: FormProps & { opened: boolean }) {
  const { t } = useTranslation();
  const close = () => {
    if (!props.isDeleting) props.onClose();
  };
  return (
    <AppModal opened={opened} onClose={close} title={t('settings.delete.modalTitle')}>
      <ProjectDeleteForm {...props} onClose={close} />
    </AppModal>
  );
}

function ProjectDeleteForm({ title, isDeleting, onClose, onConfirm }: FormProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const isConfirmed = title !== '' && typed.trim() === title;

  const confirm = (event: FormEvent) => {
    event.preventDefault();
    if (isConfirmed && !isDeleting) onConfirm(title);
  };
  return (
    <form noValidate onSubmit={confirm}>
      <Stack>
        <Alert color="red">
          <ProjectDeleteConfirmation title={title} />
        </Alert>
        <TextInput
          label={t('settings.projectName')}
          placeholder={title}
          autoComplete="off"
          data-autofocus
          value={typed}
          onChange={(event) => setTyped(event.currentTarget.value)}
          error={typed !== '' && !isConfirmed && t('settings.delete.nameMismatch')}
          disabled={isDeleting}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isDeleting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <SubmitButton
            color="red"
            leftSection={<IconTrash size={16} aria-hidden />}
            loading={isDeleting}
            disabled={!isConfirmed}
          >
            {t('settings.delete.confirmAction')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
