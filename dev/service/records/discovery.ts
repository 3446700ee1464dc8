import type { AiTraceEntry } from '../../../shared/contracts/discovery/ai-trace.ts';
import type { AssetApplyReply } from '../../../shared/contracts/discovery/assets/asset-apply.ts';
import type { AssetPlan } from '../../../shared/contracts/discovery/assets/asset-plan.ts';
import type { AssetChunkStatus } from '../../../shared/contracts/discovery/assets/asset-plan-progress.ts';
import type {
  Cancellation,
  CancelRequest,
} from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { Interaction } from '../../../shared/contracts/discovery/discovery-interaction.ts';
import type {
  DiscoveryCompletionReason,
  DiscoveryRunSummary,
} from '../../../shared/contracts/discovery/discovery-run.ts';
import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { DiscoveryDecision } from '../../../shared/contracts/discovery/exploring/discovery-decision.ts';
import type { DiscoveryObservation } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import type { Row, TableRules } from '../core/table.ts';

/** A run's hold on its phone. It runs out by itself, so that a computer that broke down blocks nobody. */
export type PhoneHold = {
  until: string;
  /** Null until a session of the desktop takes the phone up. */
  token: string | null;
  /** The run's epoch at the last word of that session. */
  executionEpoch: number;
  agentSequence: number;
};

/** One exploration of an app by AI. What it saw, decided and did stands in tables of its own. */
export type DiscoveryRun = Row &
  DiscoverySelection & {
    userId: string;
    selectedModel: string;
    configurationHash: string;
    promptVersion: string;
    idempotencyKey: string;
    startHash: string;
    version: number;
    executionEpoch: number;
    status: DiscoveryRunSummary['status'];
    lastEventSequence: number;
    hold: PhoneHold | null;
    /** Whether a session ever took the phone up: only then is there something to clean up. */
    wasDriven: boolean;
    /** Whether the session on the phone is known to have ended after the exploration. */
    isSettled: boolean;
    activeMs: number;
    /** Since when the time of exploring counts on top of `activeMs`. */
    activeSince: string | null;
    assetCalls: number;
    interaction: Interaction | null;
    /** How exploring ended; the run's own end may turn out worse. */
    finishReason: DiscoveryCompletionReason | null;
    completedAt: string | null;
    completionReason: DiscoveryCompletionReason | null;
    errorCode: DiscoveryErrorCode | null;
    cancellations: { request: CancelRequest; cancellation: Cancellation }[];
    /** The recovery whose runtime may be taken up. */
    recoveryRef: string | null;
  };

export type DiscoveryEvent = Row & {
  runId: string;
  sequence: number;
  eventType: string;
};

/** What was asked of the AI and what it said, for the user to read. */
export type AiTrace = Row & {
  runId: string;
  sequence: number;
  executionEpoch: number;
  payload: AiTraceEntry;
};

/** A screen as it was seen. */
export type ObservedScreen = Row &
  Omit<DiscoveryObservation, 'expectedRunVersion' | 'leaseToken'> & {
    runId: string;
    /** The `screenRef` under which this kind of screen was seen first. */
    place: string;
  };

export type DecidedStep = Row & {
  runId: string;
  requestRef: string;
  observationRef: string;
  actionKey: string | null;
  /** What the action's hash has to be. */
  actionHash: string | null;
  decision: DiscoveryDecision;
};

/** An action that the device was allowed to do. */
export type DiscoveryTransition = Row & {
  runId: string;
  actionKey: string;
  observationRef: string;
  phase: 'DISPATCHING' | 'OBSERVED' | 'UNKNOWN';
  afterObservationRef: string | null;
};

const run = { runId: 'discoveryRuns' };

export const discoveryRuns: TableRules<DiscoveryRun> = {
  prefix: 'drn',
  belongsTo: { projectId: 'projects', agentId: 'agents', deviceId: 'agentDevices' },
  indexed: ['idempotencyKey'],
};
export const discoveryEvents: TableRules<DiscoveryEvent> = {
  prefix: 'dve',
  belongsTo: run,
  order: 'sequence',
};
export const aiTraces: TableRules<AiTrace> = { prefix: 'trc', belongsTo: run, order: 'sequence' };
export const observedScreens: TableRules<ObservedScreen> = {
  prefix: 'obs',
  belongsTo: run,
  order: 'sequence',
};
export const decidedSteps: TableRules<DecidedStep> = { prefix: 'dec', belongsTo: run };
export const discoveryTransitions: TableRules<DiscoveryTransition> = { prefix: 'tra', belongsTo: run };

/** What a run is turned into, chunk by chunk. */
export type ExplorationPlan = Row & { runId: string; commandRef: string; planHash: string; plan: AssetPlan };

/** What the model, or the screens alone, made of a chunk. Refs become ids once it is in the project. */
export type AssetDraft = {
  isWritten: boolean;
  designs: {
    ref: string;
    title: string;
    description: string;
    fileId: string;
    /** How many taps lead there. */
    depth: number;
  }[];
  connections: { ref: string; source: string; target: string }[];
  testCases: {
    ref: string;
    title: string;
    description: string;
    preconditions: string;
    steps: { title: string; expected: string; design: string }[];
  }[];
};

export type ExplorationChunk = Row & {
  runId: string;
  planHash: string;
  batchRef: string;
  status: AssetChunkStatus;
  errorCode: DiscoveryErrorCode | null;
  draft: AssetDraft | null;
  mapping: AssetApplyReply['mapping'] | null;
};

export const explorationPlans: TableRules<ExplorationPlan> = { prefix: 'pln', belongsTo: run };
export const explorationChunks: TableRules<ExplorationChunk> = { prefix: 'chk', belongsTo: run };
