/*
 * Runs the webhook schema over variants of one valid address and checks which it accepts.
 */
import { expect, test } from 'vitest';
import { SLACK_WEBHOOK_URL_MAX, SlackWebhookForm } from './slack-webhook.ts';

/**
 * The variants replace pieces of this text, such as T0 and B0. If a piece were missing, replace
 * would return the address unchanged and the row would test nothing.
 */
const address = 'https://hooks.slack.com/services/T0/B0/a_b-C';

// Port 443 passes because URL parsing drops the default port of https.
test.for([
  [address, true],
  [`  ${address}\n`, true],
  [address.replace('.com', '.com:443'), true],
  [`${address}?from=mail`, true],
  [address.padEnd(SLACK_WEBHOOK_URL_MAX, 'x'), true],
  [address.padEnd(SLACK_WEBHOOK_URL_MAX + 1, 'x'), false],
  [address.replace('.com', '.com:8443'), false],
  [address.replace('https', 'http'), false],
  [address.replace('hooks', 'me:secret@hooks'), false],
  [address.replace('.com', '.com.example'), false],
  [address.replace('T0', 't0'), false],
  [address.replace('B0', 'B_0'), false],
  [`${address}/`, false],
  [`${address}/more`, false],
  ['hooks.slack.com/services/T0/B0/c', false],
  ['   ', false],
] as const)('%j may be stored: %s', ([slackWebhookUrl, isStored]) => {
  expect(SlackWebhookForm.safeParse({ slackWebhookUrl }).success).toBe(isStored);
});
