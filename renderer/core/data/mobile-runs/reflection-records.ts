/** The record that an attempt's result is meant for. */
export type ReflectionSelection = { attemptId: string; testRunnerId: string; testCaseRecordId: string };

/** What putting an attempt's result into a record would change. */
export type ReflectionPreview = {
  projectId: string;
  runId: string;
  recordId: string;
  attemptId: string;
  testRunnerId: string;
  previousStatus: string;
  newStatus: string;
  /** Both versions go back as they came. */
  expectedRecordStatusVersion: unknown;
  expectedStepStatusVersions: unknown;
  reviewHash: string;
  /** False for whoever may only read. */
  canApply: boolean;
  sourceTestCaseHash: string;
  steps: { id: string; title: string; previousStatus: string; newStatus: string }[];
  originalSnapshot?: unknown;
  currentSnapshot?: unknown;
};

/** Names the preview that was reviewed; the service refuses when anything has changed since. */
export type ReflectionRequest = ReflectionSelection & {
  expectedReviewHash: string;
  expectedRecordStatusVersion: unknown;
  expectedStepStatusVersions: unknown;
  memo?: string;
};

export type ReflectionReply = { newStatus: string; reflectionId: string };
