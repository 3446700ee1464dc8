import type { AndroidAppBuild } from '../../../../shared/contracts/devices/android-app-build.ts';
import type { ScenarioStep, StartMode } from '../../../../shared/contracts/mobile-runs/mobile-scenario.ts';

/** What a scenario version does on a device. `MobileScenario` also names the run and the attempt. */
export type ScenarioDefinition = {
  protocolVersion: 1 | 2;
  appId: string;
  /** Written in either case. */
  platform: string;
  startMode?: StartMode;
  steps: ScenarioStep[];
  expectedAppBuild?: AndroidAppBuild;
};

type RunEligibilityReason =
  'SOURCE_EVIDENCE_MISSING' | 'SOURCE_CHANGED' | 'DEFINITION_INVALID' | 'STEP_MAPPING_INVALID';

/** A saved scenario; it never changes, a change makes a new one. */
export type ScenarioVersion = {
  id: string;
  projectId: string;
  testCaseId: string;
  versionNumber: number;
  definition: ScenarioDefinition;
  definitionHash: string;
  runEligibility?: { canRun: boolean; reason?: RunEligibilityReason | null } | null;
};

/** A device of a computer, as the service knows it. */
export type AgentDevice = {
  id: string;
  agentId: string;
  /** The device's id on its computer. */
  deviceKey: string;
  platform: 'ANDROID' | 'IOS';
  status: string;
  model: string | null;
};

export type MobileRunStatus =
  'QUEUED' | 'PREPARING' | 'RUNNING' | 'CANCEL_REQUESTED' | 'COMPLETED' | 'ERROR' | 'TIMED_OUT' | 'CANCELLED';
export type MobileRunVerdict = 'PASSED' | 'FAILED' | 'BLOCKED' | 'NOT_EVALUATED';

export const TERMINAL_RUN_STATUSES: readonly string[] = ['COMPLETED', 'CANCELLED', 'ERROR', 'TIMED_OUT'];

export type MobileRunEvent = {
  id: string;
  stepId: string;
  sequence: number;
  action: string;
  verdict: 'PASSED' | 'FAILED' | 'BLOCKED' | 'ERROR' | 'SKIPPED';
  durationMs: number;
  /** What an assertion looked for, and what was there. */
  expected?: unknown;
  actual?: unknown;
  errorCode?: string | null;
  errorMessage?: string | null;
};

export type MobileAttempt = {
  id: string;
  attemptNumber: number;
  status: MobileRunStatus;
  verdict?: MobileRunVerdict | null;
  requestedById?: string | null;
  retryOfAttemptId?: string | null;
  requestedDeviceId?: string | null;
  deviceId?: string | null;
  startedAt?: string | null;
  sessionCleanupConfirmedAt?: string | null;
  terminationReason?: string | null;
  /** What the computer reports of an attempt that could not be carried out. */
  errorMessage?: string | null;
  events: MobileRunEvent[];
};

type RunReflection = {
  id: string;
  attemptId: string;
  previousStatus: string;
  newStatus: string;
  actorId?: string | null;
  createdAt: string;
};

export type MobileRun = {
  id: string;
  projectId: string;
  status: MobileRunStatus;
  overallVerdict?: MobileRunVerdict | null;
  scenarioVersionId: string;
  testRunnerId?: string | null;
  testCaseRecordId?: string | null;
  targetDeviceId?: string | null;
  purpose?: 'VALIDATION' | 'REGRESSION';
  createdAt?: string;
  /** Sent back with a retry, which fails when the run has changed meanwhile. */
  updatedAt: string;
  /** Set when only one step was tried. */
  trialStepId?: string | null;
  scenarioSnapshot: {
    steps: {
      id: string;
      action: string;
      /** The test case's step that it carries out. */
      tcStepId?: string;
      selectorValue?: string;
      /** The secret of this computer that it types. */
      valueRef?: string;
    }[];
  };
  scenarioVersion: { testCaseId: string; versionNumber?: number; sourceTestCaseSnapshot?: unknown };
  reflections: RunReflection[];
  attempts: MobileAttempt[];
};

export type MobileRunEntry = { id: string; status: string };
