import type { WebEnvironmentConfig } from '../../../shared/contracts/web-runs/web-environment.ts';
import type { WebRunStepRecord } from '../../../shared/contracts/web-runs/web-run.ts';
import type {
  WebRunEvent,
  WebRunStatus,
  WebVerdict,
} from '../../../shared/contracts/web-runs/web-run-event.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import type { WebScriptDefinition } from '../../../shared/contracts/web-runs/web-script.ts';
import type { Row, TableRules } from '../core/table.ts';
import type { StepResult, TestRecord } from './executions.ts';

/** A site that may be tested. */
export type TestEnvironment = Row &
  WebEnvironmentConfig & { projectId: string; version: number; disabled: boolean };

/** Never changed. The hashes are those of what it was written for. */
export type WebScript = Row & {
  projectId: string;
  testCaseId: string;
  environmentId: string;
  version: number;
  definition: WebScriptDefinition;
  definitionHash: string;
  sourceHash: string;
  environmentHash: string;
  model: string;
  promptVersion: string;
};

/** A script that a model writes. The result is there from the start and shown once its time has come. */
export type WebScriptJob = Row & {
  projectId: string;
  testCaseId: string;
  environmentId: string;
  idempotencyKey: string;
  result: 'REVIEW_REQUIRED' | 'NEEDS_INPUT' | 'FAILED' | 'TIMED_OUT' | 'CANCELLED';
  readyAt: string;
  sourceHash: string;
  environmentHash: string;
  inputHash: string;
  errorCode: string | null;
  selectedModel: string;
  scriptId: string | null;
};

/** One installation of the desktop, under the id and with the secret that it made for itself. */
export type LocalTarget = Row & { proof: string };

export type StoredWebRun = Row & {
  projectId: string;
  scriptId: string;
  scriptVersion: number;
  /** The test record that it was started from, which may be gone since. */
  recordId: string;
  requestedById: string;
  localTargetId: string;
  idempotencyKey: string;
  inputHash: string;
  status: WebRunStatus;
  verdict: WebVerdict;
  version: number;
  errorCode: string | null;
  /** Until when its computer may say nothing. */
  leaseExpiresAt: string;
  /** Set by the claim, as are the two secrets of the run. */
  deadlineAt: string | null;
  executionToken?: string;
  cleanupToken?: string;
  cleanupConfirmed: boolean;
  completedAt: string | null;
  /** Whether its computer told how it ended; until then the end is what the service concluded. */
  endWasTold: boolean;
};

/** Apart from the runs, so that a heartbeat writes little. */
export type StoredWebSnapshot = Row & { runId: string; snapshot: WebRunSnapshot };

export type StoredWebStep = Row & Omit<WebRunStepRecord, 'id'>;

export type StoredWebEvent = Row & {
  runId: string;
  sequence: number;
  event: WebRunEvent;
  recovered: boolean;
};

/** A picture of the tested page, or the place that waits for it. */
export type WebPicture = Row & {
  runId: string;
  stepId: string | null;
  fileId: string;
  expiresAt: string;
  hasFailed: boolean;
};

/** What a person said of a run's report. The newest of a run counts. */
export type WebReview = Row & {
  runId: string;
  version: number;
  status: 'APPROVED' | 'REJECTED';
  reportHash: string;
  actorId: string;
  comment: string | null;
};

/** The results of a test record, with the versions by which a later change is noticed. */
export type RecordState = Pick<TestRecord, 'status' | 'statusVersion'> & {
  steps: Pick<StepResult, 'id' | 'testCaseStepId' | 'status' | 'statusVersion'>[];
};

/** What a person took over from a run into its test record. */
export type WebApplication = Row & {
  runId: string;
  recordId: string;
  reviewId: string;
  reviewVersion: number;
  actorId: string;
  selectedStepIds: string[];
  before: RecordState;
  after: RecordState;
};

export const testEnvironments: TableRules<TestEnvironment> = {
  prefix: 'env',
  belongsTo: { projectId: 'projects' },
};
export const webScripts: TableRules<WebScript> = {
  prefix: 'wsc',
  belongsTo: { projectId: 'projects', testCaseId: 'testCases', environmentId: 'testEnvironments' },
  order: 'newest',
};
export const webScriptJobs: TableRules<WebScriptJob> = {
  prefix: 'wsj',
  belongsTo: { projectId: 'projects', testCaseId: 'testCases', environmentId: 'testEnvironments' },
  indexed: ['idempotencyKey'],
};
export const localTargets: TableRules<LocalTarget> = { prefix: 'ltg' };
export const webRuns: TableRules<StoredWebRun> = {
  prefix: 'wrn',
  belongsTo: { projectId: 'projects' },
  indexed: ['recordId', 'localTargetId'],
  order: 'newest',
};
const run = { runId: 'webRuns' };
export const webSnapshots: TableRules<StoredWebSnapshot> = { prefix: 'wsn', belongsTo: run };
export const webSteps: TableRules<StoredWebStep> = { prefix: 'wst', belongsTo: run, order: 'sequence' };
export const webEvents: TableRules<StoredWebEvent> = { prefix: 'wev', belongsTo: run, order: 'sequence' };
export const webPictures: TableRules<WebPicture> = { prefix: 'wpc', belongsTo: { ...run, fileId: 'files' } };
export const webReviews: TableRules<WebReview> = { prefix: 'wrv', belongsTo: run, order: 'newest' };
export const webApplications: TableRules<WebApplication> = { prefix: 'wap', belongsTo: run };
