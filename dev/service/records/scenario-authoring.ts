import type { DiscoveryErrorCode } from '../../../shared/contracts/discovery/discovery-codes.ts';
import type { MobileScenario } from '../../../shared/contracts/mobile-runs/mobile-scenario.ts';
import type { ElementAction } from '../../../shared/contracts/mobile-runs/scenario-actions.ts';
import type { Language } from '../../../shared/contracts/primitives.ts';
import type { Row, TableRules } from '../core/table.ts';

export type MissingInput = {
  /** `step_` and the step's number. */
  sourceStepRef: string | null;
  reason:
    | 'TARGET_MISSING'
    | 'TARGET_AMBIGUOUS'
    | 'EXPECTED_RESULT_MISSING'
    | 'EXPECTED_RESULT_UNCLEAR'
    | 'PRECONDITION_UNRESOLVED'
    | 'UNSUPPORTED_ACTION'
    | 'SENSITIVE_INPUT';
};
export type Warning =
  | 'CHECK_EXPECTATIONS'
  | 'PREPARED_STATE_REQUIRED'
  | 'SELECTOR_REVALIDATION_REQUIRED'
  | 'ASSERTION_TEXT_INFERRED';

/** A command as a person reviews it. */
export type PreviewStep = {
  sourceStepTitle: string;
  action: ElementAction;
  targetLabel: string;
  sourceExpectedResult: string | null;
  valueRef?: string;
  expectedText: string | null;
};

/** A scenario that a model wrote, kept whole from the start and shown once its time has come. */
export type ScenarioGeneration = Row & {
  projectId: string;
  testCaseId: string;
  appId: string;
  mappingId: string;
  revision: number;
  status: 'NEEDS_INPUT' | 'REVIEW_REQUIRED' | 'ACCEPTED' | 'FAILED';
  /** What it was written from. */
  sourceHash: string;
  /** The same as long as the test case asks for the same steps, whatever it is called. */
  contentHash: string;
  definition: MobileScenario | null;
  candidate: { missingInputs: MissingInput[]; warnings: Warning[] };
  preview: PreviewStep[];
  errorCode?: DiscoveryErrorCode;
  selectedModel: string;
  reusedFromGenerationId?: string;
  readyAt: string;
  /** The version that was made of it. */
  scenarioVersionId?: string;
};

/** Whether scenarios follow their test cases by themselves, and what they are written with. */
export type RefreshSetting = Row & {
  projectId: string;
  revision: number;
  enabled: boolean;
  dailyLimit: number;
  model: string | null;
  mappingRef: string | null;
  locale: Language;
};

export type RefreshJob = Row & {
  projectId: string;
  testCaseId: string;
  /** The test case as it was saved. */
  sourceHash: string;
  status: 'QUEUED' | 'PROCESSING' | 'REVIEW_REQUIRED' | 'NEEDS_INPUT' | 'FAILED' | 'SUPERSEDED';
  phase: 'REUSE' | 'PROBE' | 'GENERATE';
  errorCode?: DiscoveryErrorCode;
  generationId?: string;
};

const testCase = { projectId: 'projects', testCaseId: 'testCases' };

export const scenarioGenerations: TableRules<ScenarioGeneration> = {
  prefix: 'gen',
  belongsTo: { ...testCase, appId: 'mobileApps', mappingId: 'scenarioMappings' },
  order: 'newest',
};
export const refreshSettings: TableRules<RefreshSetting> = {
  prefix: 'rfs',
  belongsTo: { projectId: 'projects' },
};
export const refreshJobs: TableRules<RefreshJob> = { prefix: 'rfj', belongsTo: testCase, order: 'newest' };
