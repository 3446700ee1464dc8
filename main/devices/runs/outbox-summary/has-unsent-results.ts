/*
 * Looks through the outbox files of one agent and stops at the first that still holds something to
 * send.
 */
import { isSameAccount } from '../../../core/session/local-identity.ts';
import { findOutboxFiles } from '../outbox/outbox-files.ts';
import type { OutboxIdentity } from '../outbox/outbox-identity.ts';
import type { OutboxActivity } from './outbox-activity.ts';
import { readOutboxFileSummary } from './read-outbox-file-summary.ts';

/** Whether an agent has results or pictures here that the server would still take. */
export function hasUnsentResults(folder: string, agent: OutboxIdentity, activity: OutboxActivity): boolean {
  const { serverUrl, userId, agentId } = agent;
  return findOutboxFiles(folder)
    .filter(({ owner }) => isSameAccount(owner, agent) && owner.agentId === agentId)
    .some(({ name, path }) => {
      // Only the account's totals are needed, so no run is selected.
      const file = readOutboxFileSummary(
        path,
        { serverUrl, userId, selection: null },
        activity.read(agent, name),
      );
      if (!file) return false;
      const { pendingEvents, quarantinedEvents, pendingArtifacts, quarantinedArtifacts } = file.account;
      // Quarantined items are counted among the pending ones: 5 pending with 5 quarantined leave
      // nothing to send, with 3 they leave two.
      return pendingEvents > quarantinedEvents || pendingArtifacts > quarantinedArtifacts;
    });
}
