/*
 * Offers analyses of failed attempts as if a model took a while to write them. Reading the scope
 * gives the evidence hash, which a request must send back to show that it is about the same
 * evidence. The whole result is worked out and stored at once, with a completion time slightly
 * ahead. From then on nothing is written: shownAnalysis derives progress, answer and redaction
 * from that time and the clock on each read.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { Language, Sha256Hex } from '../../../../../shared/contracts/primitives.ts';
import type { Clock } from '../../../core/clock.ts';
import { Id, Uuid } from '../../../core/input.ts';
import { mayWrite } from '../../../core/rights.ts';
import { Answer, get, post, type Route } from '../../../core/routes.ts';
import type { FailureAnalysis } from '../../../records/models.ts';
import { actualModel, mustBeProven } from '../discovery/models.ts';
import { refuseDiscovery } from '../discovery/refuse-discovery.ts';
import { explainFailure } from './explain-failure.ts';
import { evidenceOf } from './failure-evidence.ts';

const path = '/api/mobile-automation/runs/:runId/failure-analysis';
const pageSize = 20;
/** How long the model thinks. */
const thinking = 3000;
const retention = 30 * 86_400_000;

const Scope = z.object({ attemptId: Id, locale: Language });

/**
 * The literal true makes the caller confirm the analysis explicitly; leaving it out or sending
 * false fails the validation.
 */
const Request = Scope.extend({
  projectId: Id,
  model: z.string().trim().min(1).max(500),
  probeId: z.string().min(1).max(8000),
  confirmedAnalysis: z.literal(true),
  expectedEvidenceHash: Sha256Hex,
  idempotencyKey: Uuid,
});

/** Stands in for a model that looks into failed attempts; it changes nothing of them. */
export const failureAnalysisRoutes: Route[] = [
  get(
    path,
    { right: 'read', query: Scope.extend({ cursor: Uuid.optional() }) },
    ({ project, user, params: { runId }, query: { cursor, ...scope }, db, clock }) => {
      const { attemptId, locale } = scope;
      const evidence = evidenceOf(db, clock, project, runId, attemptId);
      const made = db.failureAnalyses.where({ attemptId, locale }).all();
      // An unknown cursor gives -1 and so starts again with the first page rather than failing.
      const start = made.findIndex(({ id }) => id === cursor) + 1;
      const page = made.slice(start, start + pageSize).map((analysis) => shownAnalysis(clock, analysis));
      return {
        projectId: project.id,
        runId,
        ...scope,
        evidenceHash: evidence.hash,
        classification: evidence.classification,
        originalVerdict: evidence.attempt.verdict ?? 'NOT_EVALUATED',
        sourceStepCount: evidence.sources.length,
        executionStepCount: evidence.commands.length,
        failedEventCount: evidence.failures.length,
        analysisEnabled: mayWrite(db, project, user),
        requiresReview: true,
        recentAnalyses: page.map(({ id, selectedModel, status, contentRedactedAt, createdAt }) => ({
          id,
          selectedModel,
          status,
          contentRedactedAt,
          createdAt,
        })),
        nextCursor: start + pageSize < made.length ? (page.at(-1)?.id ?? null) : null,
      };
    },
  ),

  post(
    path,
    { right: 'write', body: Request, once: 'api.error.appDiscovery.versionConflict' },
    ({ project, user, params: { runId }, body, db, clock }) => {
      const { attemptId, locale, model, probeId } = body;
      const projectId = project.id;
      // The probe is checked for this project, user and model before any evidence is gathered.
      mustBeProven(db, clock, { projectId, userId: user.id, model, probeId });
      const evidence = evidenceOf(db, clock, project, runId, attemptId);
      // The evidence is gathered anew and compared with what the caller saw. If the hash has
      // changed since, the request is refused, so an analysis is not filed under evidence that
      // nobody looked at.
      if (evidence.hash !== body.expectedEvidenceHash) refuseDiscovery('VERSION_CONFLICT');
      const requestRef = randomUUID();
      // The finished result lies in the record from the start, although it must not be seen yet.
      // Anything that returns an analysis therefore has to go through shownAnalysis.
      const analysis = db.failureAnalyses.add({
        id: randomUUID(),
        projectId,
        runId,
        attemptId,
        locale,
        requestRef,
        evidenceHash: evidence.hash,
        selectedModel: model,
        result: {
          schemaVersion: '1',
          requestRef,
          evidenceRef: evidence.hash,
          ...explainFailure(evidence, locale),
          requiresReview: true,
          originalResultPreserved: true,
        },
        errorCode: null,
        completedAt: clock.iso(thinking),
      });
      // The completion time is still 3 seconds away, so this answer says PROCESSING and has no
      // result; the caller has to ask again.
      return new Answer(202, shownAnalysis(clock, analysis));
    },
  ),

  get(
    '/api/mobile-automation/failure-analyses/:analysisId',
    { right: 'read' },
    ({ project, params, db, clock }) =>
      shownAnalysis(clock, db.failureAnalyses.get(params.analysisId, project)),
  ),
];

/** An analysis as it stands: under way at first, and without its content after a month. */
function shownAnalysis(clock: Clock, { result, errorCode, completedAt, ...analysis }: FailureAnalysis) {
  // Everything hangs on this one time. For a request at 12:00:00 it is 12:00:03: a read at
  // 12:00:02 shows PROCESSING, and one at 12:00:03 shows the result. Thirty days after that the
  // result is null again and contentRedactedAt is set.
  const end = Date.parse(completedAt);
  const isDone = end <= clock.now();
  const isRedacted = end + retention <= clock.now();
  // Ignores redaction on purpose of the status: an old analysis stays REVIEW_REQUIRED with its
  // usage and model, though its result is gone. A finished one stored with a null result is
  // FAILED.
  const isAnswered = isDone && result !== null;
  return {
    ...analysis,
    status: isDone ? (isAnswered ? 'REVIEW_REQUIRED' : 'FAILED') : 'PROCESSING',
    actualModel: isAnswered ? actualModel : null,
    reservedProviderAttempts: 1,
    usage: isAnswered ? { promptTokens: 1840, completionTokens: 212, totalTokens: 2052 } : null,
    costStatus: 'UNAVAILABLE',
    result: isAnswered && !isRedacted ? result : null,
    errorCode: isDone ? errorCode : null,
    contentRedactedAt: isRedacted ? new Date(end + retention).toISOString() : null,
    completedAt: isDone ? completedAt : null,
  };
}
