import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { FailureAnalysisCheck } from '../../../../shared/contracts/mobile-runs/failure-analysis.ts';
import type { FailureAnalysisSummary } from './failure-analysis-records.ts';

export const FAILURE_ANALYSIS_STATUS_KEYS = {
  PROCESSING: 'failureAnalysis.PROCESSING',
  REVIEW_REQUIRED: 'failureAnalysis.REVIEW_REQUIRED',
  FAILED: 'failureAnalysis.FAILED',
  UNKNOWN: 'failureAnalysis.UNKNOWN',
} as const satisfies Record<FailureAnalysisSummary['status'], MessageKey>;

/** What the user is advised to look at. */
export const FAILURE_ANALYSIS_CHECK_KEYS = {
  RECAPTURE_TARGET: 'failureAnalysis.RECAPTURE_TARGET',
  CHECK_APP_BUILD: 'failureAnalysis.CHECK_APP_BUILD',
  CHECK_ORIGINAL_EXPECTATION: 'failureAnalysis.CHECK_ORIGINAL_EXPECTATION',
  CHECK_DEVICE: 'failureAnalysis.CHECK_DEVICE',
  CHECK_PRECONDITION: 'failureAnalysis.CHECK_PRECONDITION',
  INSPECT_APP_CRASH: 'failureAnalysis.INSPECT_APP_CRASH',
  COLLECT_EVIDENCE: 'failureAnalysis.COLLECT_EVIDENCE',
} as const satisfies Record<FailureAnalysisCheck, MessageKey>;

/** How far an analysis is; one whose content is gone says that instead. */
export const analysisStatusKey = ({
  status,
  contentRedactedAt,
}: Pick<FailureAnalysisSummary, 'status' | 'contentRedactedAt'>): MessageKey =>
  contentRedactedAt ? 'failureAnalysis.redacted' : FAILURE_ANALYSIS_STATUS_KEYS[status];
