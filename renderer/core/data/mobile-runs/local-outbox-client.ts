import {
  OutboxStatusQuery,
  OutboxStatusReply,
} from '../../../../shared/contracts/mobile-runs/outbox-status.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';

/** How much of what ran on this computer the service does not have yet. */
export const localOutboxClient = {
  summary: async (query: OutboxStatusQuery): Promise<OutboxStatusReply> => {
    const asked = OutboxStatusQuery.parse(query);
    const reply = OutboxStatusReply.parse(await getDesktopBridge().getLocalOutboxSummary(asked));
    if (reply.status === 'session_changed') return reply;
    const { scope } = reply;
    if (scope.userId !== asked.userId || scope.serverUrl !== asked.serverUrl) {
      return { status: 'session_changed' };
    }
    return reply.status === 'ready' && !isSameSelection(reply.selection, asked.selection)
      ? { status: 'unavailable', scope }
      : reply;
  },
};

const isSameSelection = (one: OutboxStatusQuery['selection'], other: OutboxStatusQuery['selection']) =>
  one?.projectId === other?.projectId && one?.runId === other?.runId;
