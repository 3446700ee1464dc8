import type { AiTraceEntry, AiTraceEvent } from '../../../../shared/contracts/discovery/ai-trace.ts';
import type { DiscoveryDiagnostic } from '../../../../shared/contracts/discovery/discovery-diagnostic.ts';
import {
  type DiagnosticFilter,
  diagnosticCategory,
  matchesDiagnosticFilter,
} from '../../../core/data/discovery/diagnostics.ts';
import { inOneForm } from '../../../core/language/one-form.ts';
import { type AiTraceGroup, groupTraceEvents } from './group-trace-events.ts';

export type FeedItem = { id: string; time: string; kind: AiTraceEntry['kind'] } & (
  | { group: AiTraceGroup; diagnostic?: undefined }
  | { group?: undefined; diagnostic: DiscoveryDiagnostic }
);

export type FeedFilter = { view: DiagnosticFilter; kind: 'ALL' | AiTraceEntry['kind']; search: string };

const toGroupItem = (group: AiTraceGroup): FeedItem => {
  const { eventId, payload } = group.event;
  return { id: eventId, time: payload.recordedAt, kind: payload.kind, group };
};

const toDiagnosticItem = (diagnostic: DiscoveryDiagnostic): FeedItem => {
  const { id, recordedAt, kind } = diagnostic;
  return { id, time: recordedAt, kind, diagnostic };
};

/** All that is known of a run, in the order in which it happened. */
export function listFeedItems(
  events: readonly AiTraceEvent[],
  diagnostics: readonly DiscoveryDiagnostic[],
): FeedItem[] {
  const items = [...groupTraceEvents(events).map(toGroupItem), ...diagnostics.map(toDiagnosticItem)];
  return items.sort((first, second) => Number(first.time > second.time) - Number(first.time < second.time));
}

export const categoryOf = ({ diagnostic }: FeedItem) => (diagnostic ? diagnosticCategory(diagnostic) : 'AI');

export const isInView = (item: FeedItem, view: FeedFilter['view']) =>
  matchesDiagnosticFilter(view, categoryOf(item), item.kind);

/** Whether a record has the chosen kind and contains the searched text. */
export function isWanted(item: FeedItem, { kind, search }: FeedFilter): boolean {
  return (
    (kind === 'ALL' || kind === item.kind) &&
    recordsOf(item).some((record) =>
      searchableText(record).includes(inOneForm(search).trim().toLocaleLowerCase()),
    )
  );
}

function recordsOf({ group, diagnostic }: FeedItem): object[] {
  if (diagnostic) return [diagnostic];
  return [group.event, ...group.requests, ...group.retryErrors].map(({ payload }) => payload);
}

/** Records may be long, so each is turned into text only once. */
const searchableTexts = new WeakMap<object, string>();

function searchableText(record: object): string {
  const text = searchableTexts.get(record) ?? inOneForm(JSON.stringify(record)).toLocaleLowerCase();
  searchableTexts.set(record, text);
  return text;
}
