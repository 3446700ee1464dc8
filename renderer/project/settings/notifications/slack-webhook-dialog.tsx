/*
 * Wraps the webhook entry in a dialog for a project that already has an address. The outer
 * component controls the frame and the inner one holds the text and the entry.
 */
import { Stack, Text } from '@mantine/core';
import { FormDialog } from '../../../core/forms/form-dialog.tsx';
import { useLeaveForms } from '../../../core/forms/unsaved-work.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { SlackWebhookEntry } from './slack-webhook-entry.tsx';

type EntryProps = {
  projectId: string;
  isSaving: boolean;
  onSave: (address: string) => Promise<boolean>;
  onClose: () => void;
};

/** Replaces the stored address, which is never shown. */
export function SlackWebhookDialog({ opened, ...entry }: EntryProps & { opened: boolean }) {
  const { t } = useTranslation();
  return (
    <FormDialog
      opened={opened}
      onClose={entry.onClose}
      isBusy={entry.isSaving}
      title={t('settings.slack.changeTitle')}
    >
      <Replacement {...entry} />
    </FormDialog>
  );
}

/**
 * Rendered as a child of FormDialog, so its hooks run within that dialog and see any context it
 * provides.
 */
function Replacement({ projectId, isSaving, onSave, onClose }: EntryProps) {
  const { t } = useTranslation();
  // Cancel passes onClose through this function instead of calling it directly, so that leaving
  // the form can take unsaved typing into account.
  const leaveForm = useLeaveForms();
  return (
    <Stack>
      <Text size="sm">{t('settings.slack.changeDescription')}</Text>
      <SlackWebhookEntry
        projectId={projectId}
        action={t('settings.slack.replace')}
        isSaving={isSaving}
        onSave={onSave}
        onCancel={() => leaveForm(onClose)}
      />
    </Stack>
  );
}
