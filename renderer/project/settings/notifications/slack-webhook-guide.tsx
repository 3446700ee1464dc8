/*
 * Explains in a modal how to get a webhook address: numbered steps, an example of the format, a
 * warning and a link to the official guide.
 */
import { Alert, Code, List, Stack, Text } from '@mantine/core';
import { modals } from '@mantine/modals';
import { ExternalLink } from '../../../core/controls/external-link.tsx';
import { useTranslation } from '../../../core/language/use-translation.ts';
import { slackWebhookExample } from './slack-webhook.ts';

const appSettings = 'https://api.slack.com/apps';
const officialGuide = 'https://docs.slack.dev/messaging/sending-messages-using-incoming-webhooks';

/**
 * The caller passes the title already translated, since this is a plain function and can't use the
 * translation hook. The content is a component and translates itself.
 */
export const openSlackWebhookGuide = (title: string) =>
  modals.open({ title, size: 'lg', children: <SlackWebhookGuide /> });

/**
 * The step numbers are literal types, so the keys built from them can be checked against the known
 * texts. A further step needs its number in that list and both a title and a description in the
 * catalogs.
 */
function SlackWebhookGuide() {
  const { t } = useTranslation();
  return (
    <Stack gap="md">
      <Text size="sm">{t('settings.slack.guideIntro')}</Text>
      <List type="ordered" size="sm" spacing="sm" className="vostrel-slack-webhook__steps">
        {([1, 2, 3, 4] as const).map((step) => (
          <List.Item key={step}>
            <Text size="sm" fw={600}>
              {t(`settings.slack.guideStep${step}Title`)}
            </Text>
            <Text size="sm" c="dimmed">
              {t(`settings.slack.guideStep${step}Description`)}
            </Text>
            {step === 1 && (
              <ExternalLink href={appSettings}>{t('settings.slack.openAppSettings')}</ExternalLink>
            )}
          </List.Item>
        ))}
      </List>
      <div>
        <Text size="sm" fw={600} mb={4}>
          {t('settings.slack.webhookExample')}
        </Text>
        <Code block>{slackWebhookExample}</Code>
      </div>
      <Alert color="orange" title={t('settings.slack.securityTitle')}>
        {t('settings.slack.securityDescription')}
      </Alert>
      <ExternalLink href={officialGuide}>{t('settings.slack.officialGuide')}</ExternalLink>
    </Stack>
  );
}
