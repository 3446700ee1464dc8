/*
 * Draws the webhook input with its label, a help button that opens the guide, and an error text.
 * The remaining props go to the input, which lets a form register it directly.
 */
import { ActionIcon, Input, PasswordInput, type PasswordInputProps } from '@mantine/core';
import { IconHelp } from '@tabler/icons-react';
import { useId } from 'react';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { slackWebhookExample } from './slack-webhook.ts';
import { openSlackWebhookGuide } from './slack-webhook-guide.tsx';

/**
 * The id and the error are left out because the component sets both itself: callers say whether
 * the value is invalid, and the text is chosen here.
 */
type Props = Omit<PasswordInputProps, 'id' | 'error'> & { isInvalid: boolean };

/** Takes a webhook's address, which is as good as a password, and tells where to find one. */
export function SlackWebhookField({ isInvalid, ...input }: Props) {
  const { t } = useTranslation();
  // The label stands outside PasswordInput, next to the help button, so this id has to tie the two
  // together. It is unique for each field, even with several on one page.
  const id = useId();
  return (
    <div>
      <div className="vostrel-slack-webhook__label">
        <Input.Label htmlFor={id}>{t('settings.slack.webhookLabel')}</Input.Label>
        <ActionIcon
          variant="subtle"
          color="gray"
          size="sm"
          aria-label={t('settings.slack.openGuide')}
          onClick={() => openSlackWebhookGuide(t('settings.slack.guideTitle'))}
        >
          <IconHelp size={16} aria-hidden />
        </ActionIcon>
      </div>
      <PasswordInput
        {...input}
        id={id}
        placeholder={slackWebhookExample}
        description={t('settings.slack.webhookDescription')}
        error={isInvalid && t('settings.slack.webhookInvalid')}
        classNames={{ description: 'vostrel-slack-webhook__description' }}
        visibilityToggleButtonProps={{ 'aria-label': t('projectScreens.toggleWebhook') }}
        visibilityToggleFocusable
        inputWrapperOrder={['input', 'error', 'description']}
        autoComplete="off"
        spellCheck={false}
      />
    </div>
  );
}
