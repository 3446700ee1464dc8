import type { AiTraceEntry, AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import { aiTraceRequestKey } from '../../../core/data/discovery/diagnostics.ts';

type EventOf<Kind extends AiTraceEntry['kind']> = AiTraceEvent & {
  payload: Extract<AiTraceEntry, { kind: Kind }>;
};
export type TraceRequest = EventOf<'REQUEST'>;
type TraceError = EventOf<'ERROR'>;

/** A request to the AI with its repetitions, or a single other event. */
export type AiTraceGroup = {
  /** The event that gives the group its place in the list. */
  event: AiTraceEvent;
  /** One for each attempt; empty unless the group is a request. */
  requests: TraceRequest[];
  /** Why the request was repeated. */
  retryErrors: TraceError[];
  retryCount: number;
};

const isRequest = (event: AiTraceEvent): event is TraceRequest => event.payload.kind === 'REQUEST';
const isRetryError = (event: AiTraceEvent): event is TraceError =>
  event.payload.kind === 'ERROR' && event.payload.retrying;

/** Makes one entry of a request and all its repetitions, in the order in which they began. */
export function groupTraceEvents(events: readonly AiTraceEvent[]): AiTraceGroup[] {
  const ordered = events.toSorted((first, second) => first.sequence - second.sequence);
  const groups = new Map<string, AiTraceGroup>();
  for (const event of ordered.filter(isRequest)) {
    const key = aiTraceRequestKey(event);
    const group = groups.get(key) ?? { event, requests: [], retryErrors: [], retryCount: 0 };
    groups.set(key, group);
    const { attempt } = event.payload;
    if (group.requests.every(({ payload }) => payload.attempt !== attempt)) group.requests.push(event);
    group.retryCount = Math.max(group.retryCount, attempt - 1);
  }

  return ordered.flatMap((event) => {
    const group = groups.get(aiTraceRequestKey(event));
    if (group && isRequest(event)) return group.event === event ? group : [];
    if (group && isRetryError(event)) {
      group.retryErrors.push(event);
      return [];
    }
    return { event, requests: [], retryErrors: [], retryCount: 0 };
  });
}
