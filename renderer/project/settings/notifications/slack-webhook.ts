import { z } from 'zod';

export const SLACK_WEBHOOK_URL_MAX = 2048;

const host = 'hooks.slack.com';
const webhookPath = /^\/services\/[A-Z0-9]+\/[A-Z0-9]+\/[A-Za-z0-9_-]+$/;

/** What a webhook's address looks like, for those who have to find theirs. */
export const slackWebhookExample = `https://${host}/services/<TEAM_ID>/<APP_ID>/<TOKEN>`;

/** The service posts to the stored address, so only one of this kind may be sent to it. */
export function isSlackWebhookUrl(text: string): boolean {
  if (text.length > SLACK_WEBHOOK_URL_MAX) return false;
  const url = URL.parse(text);
  if (!url) return false;
  const { protocol, hostname, port, username, password, pathname } = url;
  const isPlain = port === '' && username === '' && password === '';
  return protocol === 'https:' && hostname === host && isPlain && webhookPath.test(pathname);
}

export const SlackWebhookForm = z.object({
  slackWebhookUrl: z.string().trim().min(1).refine(isSlackWebhookUrl, 'Invalid Slack webhook URL'),
});
export type SlackWebhookForm = z.infer<typeof SlackWebhookForm>;
