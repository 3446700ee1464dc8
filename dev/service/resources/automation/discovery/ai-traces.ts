import {
  type AiTraceEntry,
  AiTracePage,
  AiTraceQuery,
} from '../../../../../shared/contracts/discovery/ai-trace.ts';
import type { DiscoveryDecision } from '../../../../../shared/contracts/discovery/discovery-decision.ts';
import { get, type Route } from '../../../core/routes.ts';
import type { DiscoveryRun, ObservedScreen } from '../../../records/discovery.ts';
import { numeric, pageAfter } from './event-page.ts';
import { actualModel } from './models.ts';
import { projectPath, reading, runOf } from './run-routes.ts';
import type { Service } from './run-state.ts';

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
    return AiTracePage.parse({ projectId: run.projectId, runId: run.id, ...page });
  },
);

type Asked = { requestRef: string; purpose: AiTraceEntry['purpose']; prompt: object };
type Said = { answer: object; rationale: string | null } & Partial<
  Pick<Extract<AiTraceEntry, { kind: 'RESPONSE' }>, 'decisionKind' | 'actionType'>
>;

/** Keeps a request to the AI and its answer, and tells what they cost. */
export function traceExchange(
  { db, clock }: Service,
  run: DiscoveryRun,
  { requestRef, purpose, prompt }: Asked,
  { answer, rationale, decisionKind = null, actionType = null }: Said,
) {
  const asked = JSON.stringify(prompt);
  const said = JSON.stringify(answer);
  const [promptTokens, completionTokens] = [asked, said].map((text) => Math.ceil(text.length / 4)) as [
    number,
    number,
  ];
  const usage = { promptTokens, completionTokens, totalTokens: promptTokens + completionTokens };
  const about = {
    schemaVersion: 'discovery-ai-trace-v1',
    requestRef,
    purpose,
    attempt: 1,
    recordedAt: clock.iso(),
    selectedModel: run.selectedModel,
    redacted: false,
    truncated: false,
  } as const;
  const entries: AiTraceEntry[] = [
    { ...about, kind: 'REQUEST', body: asked, omittedImages: 1 },
    { ...about, kind: 'RESPONSE', body: said, actualModel, rationale, decisionKind, actionType, usage },
  ];
  const ofRun = { runId: run.id, executionEpoch: run.executionEpoch };
  for (const payload of entries) {
    db.aiTraces.add({ ...ofRun, sequence: db.aiTraces.where({ runId: run.id }).count() + 1, payload });
  }
  return usage;
}

export function traceDecision(
  site: Service,
  run: DiscoveryRun,
  { candidates, navigationConstraints }: ObservedScreen,
  decision: DiscoveryDecision,
): void {
  const { requestRef, kind, screen, rationale, action, question, completion } = decision;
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
