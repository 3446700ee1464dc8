/*
 * Shows how many events and artifacts are still pending on this computer, as read through
 * useLocalOutboxSummary. A disabled component renders nothing, a failed or unavailable read gives
 * a short warning, and a ready reply with nothing pending renders nothing again. Otherwise the
 * notice holds a block of counts for the account, another for the run if the reply has one, and a
 * line for each reason.
 */
import { Alert, Text } from '@mantine/core';
import type { OutboxStatusReply } from '../../../shared/contracts/mobile-runs/outbox-status.ts';
import { useAnnouncement } from '../../core/controls/news/use-announcement.ts';
import { useLocalOutboxSummary } from '../../core/data/mobile-runs/use-local-outbox-summary.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import './local-outbox-status.css';
import { OutboxCountsBlock } from './outbox-counts-block.tsx';

type Props = { projectId: string; runId: string; enabled: boolean };

/** Says what this computer has yet to deliver to the service, also while offline. */
export function LocalOutboxStatus({ projectId, runId, enabled }: Props) {
  const { t } = useTranslation();
  const { data: reply, isError } = useLocalOutboxSummary(projectId, runId, enabled);
  // Worked out ahead of the early returns because the announcement below is a hook and has to run
  // on every render, even while the reply is undefined.
  const isPending = reply?.status === 'ready' && hasPending(reply);
  useAnnouncement(enabled && isPending ? t('localOutbox.title') : undefined);
  if (!enabled) return null;
  // The error is tested first, so a failed read shows the warning even if the hook still holds an
  // earlier ready reply.
  if (isError || reply?.status === 'unavailable') {
    return (
      <Alert color="yellow" className="vostrel-local-outbox-status">
        {t('localOutbox.unavailable')}
      </Alert>
    );
  }
  // This also covers a reply that hasn't arrived yet, so loading shows nothing.
  if (reply?.status !== 'ready' || !hasPending(reply)) return null;
  const { account, run, reasons } = reply;
  // One quarantined event or artifact is enough to turn the notice from blue to yellow.
  const isHeldBack = account.quarantinedEvents + account.quarantinedArtifacts > 0;
  return (
    <Alert
      color={isHeldBack ? 'yellow' : 'blue'}
      title={t('localOutbox.title')}
      className="vostrel-local-outbox-status"
    >
      <Text size="sm" className="vostrel-local-outbox-status__notice">
        {t('localOutbox.notice')}
      </Text>
      <div className="vostrel-local-outbox-status__blocks">
        <OutboxCountsBlock kind="account" counts={account} />
        {run && <OutboxCountsBlock kind="run" counts={run} />}
      </div>
      {reasons.map((reason) => (
        <Text key={reason} size="sm" className="vostrel-local-outbox-status__reason">
          {t(`localOutbox.reason.${reason}`)}
        </Text>
      ))}
      <Text size="xs" c="dimmed" className="vostrel-local-outbox-status__readonly">
        {t('localOutbox.readonly')}
      </Text>
    </Alert>
  );
}

/**
 * Only the account's totals decide; the run's counts alone don't bring up the notice.
 */
const hasPending = ({ account }: Extract<OutboxStatusReply, { status: 'ready' }>) =>
  account.pendingEvents + account.pendingArtifacts > 0;
