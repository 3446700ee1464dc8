/*
 * Asks the owner of a project whom to hand it to and has them type the project's title as
 * confirmation. The dialog supplies the frame and guards closing, while the form inside holds the
 * choice and the typed text. It reports the new owner's id through onConfirm and leaves the
 * transfer itself, and closing after it, to the caller.
 */
import { Button, Group, Select, Stack, Text, TextInput } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { AppModal } from '../../core/controls/dialogs/app-modal.tsx';
import type { Project, ProjectMember } from '../../core/data/projects/project-records.ts';
import { SubmitButton } from '../../core/forms/submit-button.tsx';
import { useTranslation } from '../../core/language/use-translation.ts';

type FormProps = {
  project: Project;
  /** Everybody in the project but its owner. */
  candidates: ProjectMember[];
  /**
   * Locks the inputs, the buttons and closing while the transfer is on its way.
   */
  isTransferring: boolean;
  onClose: () => void;
  onConfirm: (newOwnerUserId: string) => void;
};

export function OwnershipTransferDialog({ opened, ...props }: FormProps & { opened: boolean }) {
  const { t } = useTranslation();
  // A running transfer can't be dismissed. The frame and the form's cancel button both get this
  // guarded version.
  const close = () => {
    if (!props.isTransferring) props.onClose();
  };
  return (
    <AppModal opened={opened} onClose={close} title={t('settings.transfer.title')}>
      <OwnershipTransferForm {...props} onClose={close} />
    </AppModal>
  );
}

/**
 * With no candidates the select is disabled and its placeholder says so, which means the form
 * can't be confirmed.
 */
function OwnershipTransferForm({ project, candidates, isTransferring, onClose, onConfirm }: FormProps) {
  const { t } = useTranslation();
  const [newOwnerId, setNewOwnerId] = useState<string | null>(null);
  const [typed, setTyped] = useState('');
  const hasCandidates = candidates.length > 0;
  // Looks the chosen id up in the current candidates. If that member disappears from the list
  // while the dialog is open, there is no new owner any more and the button is disabled again.
  const newOwner = candidates.find(({ userId }) => userId === newOwnerId);
  // The comparison is exact: for a project called Shop, neither "shop" nor "Shop " confirms.
  const isConfirmed = typed === project.title;

  const confirm = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    // Repeats the conditions that disable the button, so a submit that arrives in another way has
    // no effect either.
    if (newOwner && isConfirmed && !isTransferring) onConfirm(newOwner.userId);
  };
  return (
    <form noValidate onSubmit={confirm}>
      <Stack>
        <Text size="sm">{t('settings.transfer.description')}</Text>
        <Select
          label={t('settings.transfer.newOwner')}
          placeholder={t(
            hasCandidates ? 'settings.transfer.newOwnerPlaceholder' : 'settings.transfer.noEligibleMembers',
          )}
          data={candidates.map(({ userId, user: { name, email } }) => ({
            value: userId,
            label: name ? `${name} (${email})` : email,
          }))}
          value={newOwnerId}
          onChange={setNewOwnerId}
          searchable
          required
          data-autofocus
          disabled={!hasCandidates || isTransferring}
        />
        <TextInput
          label={t('settings.transfer.confirmLabel')}
          placeholder={t('settings.transfer.confirmPlaceholder', { name: project.title })}
          required
          autoComplete="off"
          value={typed}
          onChange={(event) => setTyped(event.currentTarget.value)}
          disabled={isTransferring}
        />
        <Group justify="flex-end" gap="xs">
          <Button variant="default" disabled={isTransferring} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <SubmitButton color="red" loading={isTransferring} disabled={!newOwner || !isConfirmed}>
            {t('settings.transfer.confirmAction')}
          </SubmitButton>
        </Group>
      </Stack>
    </form>
  );
}
