import { z } from 'zod';
import { boundedText, Sha256Hex } from '../../../../shared/contracts/primitives.ts';
import { ScenarioRunHistory } from './scenario-run-history.ts';

/** The verdicts of attempts that can be reviewed; any other says nothing about the scenario. */
const ReviewableVerdict = z.enum(['PASSED', 'FAILED']);

/** Whether a version is the one that is repeated, and what its runs came to. */
export const VersionValidationState = z.object({
  history: ScenarioRunHistory.nullish(),
  repeatEligibility: z.object({
    /** This version is the repeated one, and fits the test case as it is. */
    canRepeat: z.boolean(),
    /** The review by which a version of the test case was chosen. */
    reviewId: z.string().nullish(),
    /** Sent back with a choice, which fails when another one was made meanwhile. */
    selectionRevision: z.number(),
    reason: z.string().nullish(),
  }),
});
export type VersionValidationState = z.infer<typeof VersionValidationState>;

/** What the service found in an attempt that somebody reviews. */
export const ValidationProof = z.object({
  scenarioVersionId: z.string(),
  attemptId: z.string(),
  selectionRevision: z.number(),
  /** The hash of all that is reviewed. */
  reviewHash: z.string().min(1),
  versionNumber: z.number(),
  attemptVerdict: ReviewableVerdict,
  /** Assertions that were carried out. */
  assertionCount: z.number(),
  /** Commands that were not carried out because of a failure. */
  blockedCount: z.number(),
});
export type ValidationProof = z.infer<typeof ValidationProof>;

type Confirmation = {
  projectId: string;
  scenarioVersionId: string;
  reviewHash: string;
  expectedSelectionRevision: number;
  confirmedIntent: true;
};

export type ValidationRequest = Confirmation & { attemptId: string };

/** `selected` is false when the service knew this review already; a newer choice then stays. */
export const ValidationSelection = z.object({ selected: z.boolean() });
export type ValidationSelection = z.infer<typeof ValidationSelection>;

const Id = boundedText(200);
const largestRevision = 2_147_483_647;

/** Proves that a version runs the same on the same build as one that was reviewed. */
export const InheritanceProof = z.strictObject({
  reviewHash: Sha256Hex,
  selectionRevision: z
    .int()
    .min(1)
    .max(largestRevision - 1),
  sourceReviewId: Id,
  sourceScenarioVersionId: Id,
  sourceVersionNumber: z.int().positive(),
  scenarioVersionId: Id,
  versionNumber: z.int().positive(),
  runId: Id,
  attemptId: Id,
  attemptVerdict: ReviewableVerdict,
  deviceId: Id,
  baselineBuildFingerprint: Sha256Hex,
  executionHash: Sha256Hex,
  sourceExecutionHash: Sha256Hex,
  sourceHash: Sha256Hex,
  definitionHash: Sha256Hex,
});
export type InheritanceProof = z.infer<typeof InheritanceProof>;

export type InheritanceRequest = Confirmation & { sourceReviewId: string };

export const InheritanceSelection = z.strictObject({
  inheritanceId: Id,
  scenarioVersionId: Id,
  selectionRevision: z.int().min(0).max(largestRevision),
  selected: z.boolean(),
  replayed: z.boolean(),
});
export type InheritanceSelection = z.infer<typeof InheritanceSelection>;
