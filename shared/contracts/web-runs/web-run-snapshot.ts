import { z } from 'zod';
import { OffsetDateTime } from '../date-time.ts';
import { boundedText, ScopeId, Sha256Hex } from '../primitives.ts';
import { isDistinct, rule } from '../record-rule.ts';
import { WebEnvironment } from './web-environment.ts';
import { MAX_SCRIPT_STEPS, WebScriptDefinition } from './web-script.ts';

const LongText = z.string().max(1_000_000);

export const StepResultStatus = z.enum(['READY', 'PASSED', 'BLOCKED', 'RETEST', 'FAILED', 'SKIP']);
export type StepResultStatus = z.infer<typeof StepResultStatus>;

const DesignLinks = z.array(z.strictObject({ designId: ScopeId })).max(5000);

const SourceStep = z.strictObject({
  id: ScopeId,
  title: LongText.nullable(),
  descriptionHTML: LongText.nullable(),
  expectedResultHTML: LongText.nullable(),
  designId: ScopeId.nullable(),
  status: StepResultStatus,
  displayOrder: z.int(),
  createdAt: OffsetDateTime,
  updatedAt: OffsetDateTime,
  designLinks: DesignLinks,
});

/** The test case that a script was written for, as it was then. */
export const WebSourceSnapshot = z.strictObject({
  schemaVersion: z.literal(1),
  testCase: z.strictObject({
    id: ScopeId,
    projectId: ScopeId,
    caseNumber: z.int().min(1),
    creationSource: z.string().max(100),
    testCaseSectionId: ScopeId.nullable(),
    title: LongText,
    description: LongText.nullable(),
    type: LongText.nullable(),
    priority: LongText.nullable(),
    version: LongText.nullable(),
    status: LongText.nullable(),
    references: LongText.nullable(),
    preconditions: LongText.nullable(),
    platform: z.array(z.string().max(100)).max(20),
    labels: z.array(LongText).max(1000),
    displayOrder: z.int(),
    createdAt: OffsetDateTime,
    updatedAt: OffsetDateTime,
    designLinks: DesignLinks,
    steps: z
      .array(SourceStep)
      .min(1)
      .max(MAX_SCRIPT_STEPS)
      .check(rule((steps) => isDistinct(steps.map(({ id }) => id)), 'Duplicate source step')),
  }),
});
export type WebSourceSnapshot = z.infer<typeof WebSourceSnapshot>;

/** The test record that a run reports against. */
export const WebResultRecord = z.strictObject({
  recordId: ScopeId,
  status: z.enum(['SUCCESS', 'FAIL', 'PENDING']),
  statusVersion: z.int().min(0),
  steps: z
    .array(
      z.strictObject({
        id: ScopeId,
        testCaseStepId: ScopeId.nullable(),
        status: StepResultStatus,
        statusVersion: z.int().min(0),
        title: LongText.nullable(),
        descriptionHTML: LongText.nullable(),
        expectedResultHTML: LongText.nullable(),
        displayOrder: z.int(),
      }),
    )
    .max(MAX_SCRIPT_STEPS),
});
export type WebResultRecord = z.infer<typeof WebResultRecord>;

/** Everything that the service froze for one run; the run's `inputHash` is the hash of it. */
export const WebRunSnapshot = z.strictObject({
  captureEvidence: z.boolean().optional(),
  schemaVersion: z.literal(1),
  source: WebSourceSnapshot,
  sourceHash: Sha256Hex,
  result: WebResultRecord,
  environment: WebEnvironment,
  environmentHash: Sha256Hex,
  script: z.strictObject({
    id: ScopeId,
    version: z.int().min(1),
    definition: WebScriptDefinition,
    definitionHash: Sha256Hex,
    model: boundedText(200),
    promptVersion: boundedText(100),
  }),
});
export type WebRunSnapshot = z.infer<typeof WebRunSnapshot>;
