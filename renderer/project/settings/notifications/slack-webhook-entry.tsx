/*
 * A small form around the webhook field, used both in the settings panel and in the dialog that
 * replaces an address. The caller does the storing and answers whether it worked; the form checks
 * the address first and clears itself afterwards.
 */
import { Button, Group } from '@mantine/core';
import { schemaResolver } from '../../../core/forms/schema-resolver.ts';
import { SubmitButton } from '../../../core/forms/submit-button.tsx';
import { useKeptForm } from '../../../core/forms/use-kept-form.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { SlackWebhookForm } from './slack-webhook.ts';
import { SlackWebhookField } from './slack-webhook-field.tsx';

type Props = {
  projectId: string;
  action: string;
  isSaving: boolean;
  /** Whether the address was stored; one that was not stays in the field. */
  onSave: (address: string) => Promise<boolean>;
  /**
   * When absent, there is no cancel button and the field doesn't ask for the focus, as suits an
   * entry that is part of a page.
   */
  onCancel?: () => void;
};

const empty: SlackWebhookForm = { slackWebhookUrl: '' };

/** Asks for the first or another address of a webhook. */
export function SlackWebhookEntry({ projectId, action, isSaving, onSave, onCancel }: Props) {
  const { t } = useTranslation();
  // The panel and the dialog use the same name for the same project.
  const { form } = useKeptForm({
    name: `webhook ${projectId}`,
    resolver: schemaResolver(SlackWebhookForm),
    initial: empty,
    // Blanks alone don't count as unsaved work, in line with isEmpty below, which disables the
    // submit button for them.
    isUnsaved: (typed) => typed.slackWebhookUrl.trim() !== '',
  });
  const isEmpty = form.watch('slackWebhookUrl').trim() === '';

  const save = async ({ slackWebhookUrl }: SlackWebhookForm) => {
    // A submit during a running save does nothing. The field is cleared after a true answer, so a
    // refused address can be corrected and sent again.
    if (!isSaving && (await onSave(slackWebhookUrl))) form.reset(empty);
  };
  return (
    <form
      className="vostrel-desktop-settings__form"
      noValidate
      autoComplete="off"
      onSubmit={form.handleSubmit(save)}
    >
      <SlackWebhookField
        {...form.register('slackWebhookUrl')}
        isInvalid={form.formState.errors.slackWebhookUrl !== undefined}
        data-autofocus={onCancel && true}
      />
      <Group justify="flex-end" gap="xs">
        {onCancel && (
          <Button variant="default" size="xs" disabled={isSaving} onClick={onCancel}>
            {t('common.cancel')}
          </Button>
        )}
        <SubmitButton size="xs" loading={isSaving} disabled={isEmpty}>
          {action}
        </SubmitButton>
      </Group>
    </form>
  );
}
