import { z } from 'zod';
import { OffsetDateTime } from '../../../../shared/contracts/date-time.ts';
import { ScopeId, Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { WebReportErrorCode } from '../../../../shared/contracts/web-runs/web-report-error-code.ts';
import {
  WebRunStatus,
  WebStepStatus,
  WebVerdict,
} from '../../../../shared/contracts/web-runs/web-run-event.ts';
import { WebAction } from '../../../../shared/contracts/web-runs/web-script.ts';

export const WebReportStep = z.object({
  id: ScopeId,
  /** The step of the test case. */
  sourceStepId: ScopeId,
  scriptStepId: ScopeId,
  sequence: z.int().min(1),
  action: z.enum(WebAction.options.map(({ shape }) => shape.action.value)),
  /** It checks something that the test case expects. */
  hasExpectation: z.boolean(),
  status: WebStepStatus,
  verdict: WebVerdict,
  errorCode: WebReportErrorCode.nullable(),
});
export type WebReportStep = z.infer<typeof WebReportStep>;

const reportFields = {
  runId: ScopeId,
  projectId: ScopeId,
  scriptVersion: z.int().min(1),
  inputHash: Sha256Hex,
  status: WebRunStatus,
  verdict: WebVerdict,
  errorCode: WebReportErrorCode.nullable(),
  completedAt: OffsetDateTime,
  steps: z.array(WebReportStep).min(1).max(500),
};

/** What the service makes of a finished run. The first version doesn't tell whether pictures were wanted. */
export const WebRunReport = z.discriminatedUnion('schemaVersion', [
  z.object({ schemaVersion: z.literal(1), ...reportFields }),
  z.object({ schemaVersion: z.literal(2), ...reportFields, captureEvidence: z.boolean().nullable() }),
]);
export type WebRunReport = z.infer<typeof WebRunReport>;
