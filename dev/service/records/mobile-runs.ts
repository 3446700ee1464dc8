import type { ArtifactKind } from '../../../shared/contracts/mobile-runs/artifacts.ts';
import type { OverallVerdict } from '../../../shared/contracts/mobile-runs/execution-result.ts';
import type { MobileScenario } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { StepEvent } from '../../../shared/contracts/mobile-runs/step-event.ts';
import type { Row, TableRules } from '../core/table.ts';
import type { RecordStatus } from './executions.ts';

/** A test case as it read at some moment, with all that a run has to follow. */
export type TestCaseSnapshot = {
  schemaVersion: 1;
  testCase: {
    id: string;
    projectId: string;
    title: string;
    description: string | null;
    preconditions: string | null;
    steps: {
      id: string;
      title: string | null;
      descriptionHTML: string | null;
      expectedResultHTML: string | null;
    }[];
  };
};

/** Never changed: every save makes a new one. */
export type ScenarioVersion = Row & {
  projectId: string;
  testCaseId: string;
  versionNumber: number;
  definition: MobileScenario;
  definitionHash: string;
  /** What it was written for; versions of old applications have none. */
  sourceTestCaseSnapshot: TestCaseSnapshot | null;
};

/** A person's word that a version does what its test case means. The newest of a test case chooses what is repeated. */
export type ScenarioReview = Row & {
  projectId: string;
  testCaseId: string;
  scenarioVersionId: string;
  attemptId: string;
  reviewHash: string;
  /** The review of another version that this one takes over. */
  sourceReviewId?: string;
};

export type RunPurpose = 'VALIDATION' | 'REGRESSION';

/** How far a run is, and what came of it, stands in its last attempt. */
export type MobileRun = Row & {
  projectId: string;
  scenarioVersionId: string;
  /** What the device is told to do: the version's definition, or one step of it. */
  scenarioSnapshot: MobileScenario;
  purpose: RunPurpose;
  targetDeviceId: string;
  testRunnerId?: string;
  testCaseRecordId?: string;
  trialStepId?: string;
};

/** As stored; `asOf` tells whether an attempt is over because its agent has fallen silent. */
export type AttemptStatus =
  'QUEUED' | 'PREPARING' | 'RUNNING' | 'COMPLETED' | 'ERROR' | 'TIMED_OUT' | 'CANCEL_REQUESTED' | 'CANCELLED';

export type RunAttempt = Row & {
  runId: string;
  attemptNumber: number;
  status: AttemptStatus;
  verdict?: OverallVerdict;
  requestedById: string;
  requestedDeviceId: string;
  retryOfAttemptId?: string;
  /** Set by the claim, as are the agent and the token that fences off earlier claims. */
  deviceId?: string;
  agentId?: string;
  fencingToken: number;
  /** The first heartbeat; no session is opened before it. */
  startedAt?: string;
  /** Until when the agent's last word counts. */
  leaseUntil?: string;
  completedAt?: string;
  sessionCleanupConfirmedAt: string | null;
  terminationReason?: string;
  errorMessage?: string;
};

/** What came of one step. Its id is the one that the agent gave it, so none counts twice. */
export type StoredStepEvent = Row & Omit<StepEvent, 'eventId'>;

/** A stored file that shows what happened. */
export type Artifact = Row & { attemptId: string; fileId: string; kind: ArtifactKind; expiresAt: string };

/** What a person took over from an attempt into a runner's record. */
export type Reflection = Row & {
  runId: string;
  attemptId: string;
  actorId: string;
  previousStatus: RecordStatus;
  newStatus: RecordStatus;
};

export const scenarioVersions: TableRules<ScenarioVersion> = {
  prefix: 'scv',
  belongsTo: { projectId: 'projects', testCaseId: 'testCases' },
  order: 'newest',
};
export const scenarioReviews: TableRules<ScenarioReview> = {
  prefix: 'scr',
  belongsTo: { projectId: 'projects', testCaseId: 'testCases', scenarioVersionId: 'scenarioVersions' },
  order: 'newest',
};
export const mobileRuns: TableRules<MobileRun> = {
  prefix: 'mrn',
  belongsTo: { projectId: 'projects', scenarioVersionId: 'scenarioVersions', targetDeviceId: 'agentDevices' },
  order: 'newest',
};
export const runAttempts: TableRules<RunAttempt> = {
  prefix: 'att',
  belongsTo: { runId: 'mobileRuns' },
  indexed: ['status'],
  order: 'attemptNumber',
};
export const stepEvents: TableRules<StoredStepEvent> = {
  prefix: 'evt',
  belongsTo: { attemptId: 'runAttempts' },
  order: 'sequence',
};
export const artifacts: TableRules<Artifact> = {
  prefix: 'art',
  belongsTo: { attemptId: 'runAttempts', fileId: 'files' },
};
export const reflections: TableRules<Reflection> = { prefix: 'rfl', belongsTo: { runId: 'mobileRuns' } };
