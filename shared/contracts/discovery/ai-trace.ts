/*
 * Defines the trace of requests to the AI and the pages in which a reader fetches it. An entry is
 * a request, a response or an error, told apart by `kind`, and an event wraps it with its sequence
 * number and epoch. The reader sends `afterSequence` and gets a page whose `nextSequence` serves
 * as the next `afterSequence`; `isPageInOrder` holds each page to that.
 */
import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { boundedText, SafeRef, ScopeId, SequenceNumber, Version } from '../primitives.ts';
import { rule } from '../record-rule.ts';
import { ActionType, DecisionKind, DiscoveryErrorCode } from './discovery-codes.ts';
import { isPageInOrder } from './discovery-events.ts';

/**
 * Null is allowed as well as 0, and nothing checks that the total equals the sum of the other two.
 */
const TokenCount = z.int().min(0).nullable();

/** What a model's answer cost. */
export const TokenUsage = z.strictObject({
  promptTokens: TokenCount,
  completionTokens: TokenCount,
  totalTokens: TokenCount,
});
export type TokenUsage = z.infer<typeof TokenUsage>;

const entryFields = {
  schemaVersion: z.literal('discovery-ai-trace-v1'),
  requestRef: SafeRef,
  purpose: z.enum(['DECISION', 'SCREEN', 'VERIFY', 'REPLAN', 'AUDIT', 'ASSETS']),
  attempt: z.int().min(1).max(3),
  recordedAt: DateTime,
  selectedModel: boundedText(500),
};

const bodyFields = { body: boundedText(850_000), redacted: z.boolean(), truncated: z.boolean() };

/**
 * Limits the whole entry as UTF-8 JSON, in addition to the limit on the body. Escapes and
 * non-ASCII letters take more than one byte, so a body of 500,000 letters of two bytes each
 * already makes 1,000,000 bytes and is refused.
 */
const largestEntryBytes = 900_000;

/** One request to the AI, its answer or its failure, as the user may read it. */
export const AiTraceEntry = z
  .discriminatedUnion('kind', [
    z.strictObject({
      kind: z.literal('REQUEST'),
      ...entryFields,
      ...bodyFields,
      omittedImages: z.int().min(0).max(20),
    }),
    z.strictObject({
      kind: z.literal('RESPONSE'),
      ...entryFields,
      ...bodyFields,
      actualModel: boundedText(500),
      rationale: z.string().max(2000).nullable(),
      decisionKind: DecisionKind.nullable(),
      actionType: ActionType.nullable(),
      usage: TokenUsage.nullable(),
    }),
    z.strictObject({
      kind: z.literal('ERROR'),
      ...entryFields,
      code: DiscoveryErrorCode,
      retrying: z.boolean(),
    }),
  ])
  .check(
    rule((entry) => new TextEncoder().encode(JSON.stringify(entry)).length <= largestEntryBytes, 'Too large'),
  );
export type AiTraceEntry = z.infer<typeof AiTraceEntry>;

export const AiTraceEvent = z.strictObject({
  eventId: ScopeId,
  sequence: Version,
  createdAt: DateTime,
  executionEpoch: Version,
  payload: AiTraceEntry,
});
export type AiTraceEvent = z.infer<typeof AiTraceEvent>;

/**
 * The limit stays within the 4 events that a page may hold; at up to 900,000 bytes an entry, four
 * make about 3.6 MB.
 */
export const AiTraceQuery = z.strictObject({
  afterSequence: SequenceNumber.default(0),
  limit: z.int().min(1).max(4).default(4),
});
export type AiTraceQuery = z.infer<typeof AiTraceQuery>;

export const AiTracePage = z
  .strictObject({
    projectId: ScopeId,
    runId: ScopeId,
    afterSequence: SequenceNumber,
    nextSequence: SequenceNumber,
    lastEventSequence: SequenceNumber,
    hasMore: z.boolean(),
    events: z.array(AiTraceEvent).max(4),
  })
  .check(rule(isPageInOrder));
export type AiTracePage = z.infer<typeof AiTracePage>;
