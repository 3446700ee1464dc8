import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { FailureAnalysisResult } from '../../../shared/contracts/mobile-runs/failure-analysis.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { Row, TableRules } from '../core/table.ts';

/** Shows for a while that a model answers. */
export type ModelProbe = Row & {
  projectId: string;
  userId: string;
  model: string;
  probeId: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
};

/** A model's view of why an attempt failed. It is kept whole from the start, and shown once its time has come. */
export type FailureAnalysis = Row & {
  projectId: string;
  runId: string;
  attemptId: string;
  locale: Language;
  requestRef: string;
  evidenceHash: string;
  selectedModel: string;
  /** Null for an analysis that fails. */
  result: FailureAnalysisResult | null;
  errorCode: DiscoveryErrorCode | null;
  completedAt: string;
};

export const modelProbes: TableRules<ModelProbe> = {
  prefix: 'prb',
  belongsTo: { projectId: 'projects', userId: 'users' },
  indexed: ['probeId'],
};
export const failureAnalyses: TableRules<FailureAnalysis> = {
  prefix: 'fan',
  belongsTo: { projectId: 'projects', attemptId: 'runAttempts' },
  order: 'newest',
};
