/*
 * Keeps the log of a discovery run's exchanges with the AI and serves it in pages. traceDecision
 * makes a prompt and an answer out of an observed screen and the decision on it; traceExchange
 * stores such a pair as numbered entries and returns its token usage. The route reads the entries
 * of one run back in the shape of the shared contract.
 */
import {
  type AiTraceEntry,
  AiTracePage,
  AiTraceQuery,
  type TokenUsage,
} from '../../../../../shared/contracts/discovery/ai-trace.ts';
import type { DiscoveryDecision } from '../../../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import { get, type Route } from '../../../core/routes.ts';
import type { DiscoveryRun, ObservedScreen } from '../../../records/discovery.ts';
import { numeric, pageAfter } from './event-page.ts';
import { actualModel } from './models.ts';
import { projectPath, reading, runOf } from './run-routes.ts';
import type { RunStore } from './run-state.ts';

/** What the AI was asked and what it said, for everybody in the project. */
export const aiTraceRoute: Route = get(
  `${projectPath}/runs/:runId/ai-traces`,
  { ...reading, query: numeric(AiTraceQuery) },
  (call) => {
    const run = runOf(call, call.project, call.params.runId);
    const log = call.db.aiTraces.where({ runId: run.id });
    const page = pageAfter(
      log,
      call.query,
      ({ id: eventId, sequence, createdAt, executionEpoch, payload }) => ({
        eventId,
        sequence,
        createdAt,
        executionEpoch,
        payload,
      }),
    );
    // Parsing on the way out makes an entry that breaks the contract fail here and not at the
    // client.
    return AiTracePage.parse({ projectId: run.projectId, runId: run.id, ...page });
  },
);

type Asked = { requestRef: string; purpose: AiTraceEntry['purpose']; prompt: object };
type Said = { answer: object; rationale: string | null } & Partial<
  Pick<Extract<AiTraceEntry, { kind: 'RESPONSE' }>, 'decisionKind' | 'actionType'>
>;

/** After so many entries the model needs a second request, as real ones do now and then. */
const untilRetry = 20;

/** Keeps a request to the AI and its answer, and tells what they cost. */
export function traceExchange(
  { db, clock }: RunStore,
  run: DiscoveryRun,
  { requestRef, purpose, prompt }: Asked,
  { answer, rationale, decisionKind = null, actionType = null }: Said,
): TokenUsage {
  const asked = { body: JSON.stringify(prompt), redacted: false, truncated: false };
  const said = { body: JSON.stringify(answer), redacted: false, truncated: false };
  const promptTokens = tokensOf(asked.body);
  const completionTokens = tokensOf(said.body);
  const usage = { promptTokens, completionTokens, totalTokens: promptTokens + completionTokens };

  const ofRun = { runId: run.id };
  // The count doubles as the last sequence number, so new entries follow without a gap as long as
  // none of the run's entries are removed.
  const written = db.aiTraces.where(ofRun).count();
  // Zero is excluded, or the very first exchange would be retried. An ordinary exchange adds 2
  // entries and a retried one 4: ten exchanges make 20, the eleventh is retried and writes 21 to
  // 24, and the next retry comes once 40 are there.
  const isRetried = written > 0 && written % untilRetry === 0;
  const request = { kind: 'REQUEST', ...asked, omittedImages: 1 } as const;
  const response = {
    kind: 'RESPONSE',
    ...said,
    actualModel,
    rationale,
    decisionKind,
    actionType,
    usage,
  } as const;
  // A retried exchange reads as request, error, request, response, with the last two marked as
  // attempt 2. The usage counts the prompt once all the same.
  const entries = [
    ...(isRetried
      ? [
          { ...request, attempt: 1 },
          { kind: 'ERROR', code: 'AI_TIMEOUT', retrying: true, attempt: 1 } as const,
        ]
      : []),
    { ...request, attempt: isRetried ? 2 : 1 },
    { ...response, attempt: isRetried ? 2 : 1 },
  ];
  // Shared by all entries of the exchange, so they carry one and the same time.
  const about = {
    schemaVersion: 'discovery-ai-trace-v1',
    requestRef,
    purpose,
    recordedAt: clock.iso(),
    selectedModel: run.selectedModel,
  } as const;
  for (const [index, entry] of entries.entries()) {
    const { executionEpoch } = run;
    db.aiTraces.add({
      ...ofRun,
      sequence: written + index + 1,
      executionEpoch,
      payload: { ...about, ...entry },
    });
  }
  return usage;
}

/**
 * An estimate of four characters to a token, rounded up: 10 characters make 3.
 */
const tokensOf = (text: string) => Math.ceil(text.length / 4);

export function traceDecision(
  site: RunStore,
  run: DiscoveryRun,
  { candidates, navigationConstraints }: ObservedScreen,
  decision: DiscoveryDecision,
): void {
  const { requestRef, kind, screen, rationale, action, question, completion } = decision;
  // Candidates are cut down to what the choice of a step needs: the reference, the text and the
  // allowed actions.
  const prompt = {
    task: 'Explore the app. Decide on one next step.',
    app: run.packageSnapshot,
    allowedActions: navigationConstraints?.allowedActions,
    elements: candidates.map(({ elementRef, text, allowedActions }) => ({
      elementRef,
      text,
      allowedActions,
    })),
  };
  // The first of action, question and completion that is present is laid flat beside the other
  // fields of the answer. Being spread last, it would win over a field of the same name.
  traceExchange(
    site,
    run,
    { requestRef, purpose: 'DECISION', prompt },
    {
      answer: { kind, screen, rationale, ...(action ?? question ?? completion) },
      rationale,
      decisionKind: kind,
      actionType: action?.type ?? null,
    },
  );
}
