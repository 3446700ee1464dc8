import { z } from 'zod';
import { LoweredUuid, ScopeId, Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { isDistinct, rule } from '../../../../shared/contracts/record-rule.ts';

export const WEB_REVIEW_COMMENT_LIMIT = 2000;

export const WebReviewDecisionStatus = z.enum(['APPROVED', 'REJECTED']);

/** A person's judgement of a run's report, which changes no test record. */
export const webReviewFormSchema = z.object({
  status: WebReviewDecisionStatus,
  comment: z.string().trim().max(WEB_REVIEW_COMMENT_LIMIT),
});
export type WebRunReviewDecisionForm = z.infer<typeof webReviewFormSchema>;

const Version = z.int().min(0);

/** Names what the user saw; the service refuses it when that has changed since. */
export const WebRunReviewRequest = z.object({
  idempotencyKey: LoweredUuid,
  expectedReviewVersion: Version,
  expectedReportHash: Sha256Hex,
  ...webReviewFormSchema.partial({ comment: true }).shape,
});
export type WebRunReviewRequest = z.infer<typeof WebRunReviewRequest>;

/** Puts the results of the selected steps into the test record. */
export const WebRunApplyRequest = z
  .object({
    idempotencyKey: LoweredUuid,
    expectedReviewVersion: Version,
    expectedPreviewHash: Sha256Hex,
    expectedRecordVersion: Version,
    expectedStepVersions: z.array(z.object({ id: ScopeId, statusVersion: Version })).max(500),
    selectedStepIds: z.array(ScopeId).min(1).max(500),
  })
  .check(
    rule(
      ({ selectedStepIds, expectedStepVersions }) =>
        isDistinct(selectedStepIds) && isDistinct(expectedStepVersions.map(({ id }) => id)),
      'Duplicate selection or version',
    ),
  );
export type WebRunApplyRequest = z.infer<typeof WebRunApplyRequest>;
