import type { MappingVersion } from '../version-tokens.ts';

/** What the model is given to examine. */
export type AiAnalysisSelection = { designIds: string[]; ruleIds: string[]; testCaseIds: string[] };

/** How much of the project the model was given. */
export type AiAnalysisContext = { testCases: number; steps: number; designs: number; rules: number };

/** Of a risk, or of how urgent an advice is. */
type AiLevel = 'low' | 'medium' | 'high' | 'critical';

export type AiSceneSuggestion = {
  id: string;
  caseNumber: number | null;
  testCaseTitle: string;
  stepId: string;
  /** Counted from 0. */
  stepIndex: number;
  stepTitle?: string | null;
  /** The design that the step seems to show. */
  sceneId: string;
  sceneTitle: string;
  /** From 0 to 1. */
  confidence: number;
  /** Designs that the step is linked to already. */
  currentScenes: { id: string; title: string }[];
  reason: string;
};

export type AiSceneMappingResult = {
  context: AiAnalysisContext;
  expectedVersion: MappingVersion;
  suggestions: AiSceneSuggestion[];
};

export type QaAnalysis = {
  summary: string;
  risk: { level: AiLevel; score: number; factors: string[] };
  coverage: { score: number; missingAreas: string[] };
  recommendations: { priority: AiLevel; title: string; reason: string }[];
  techniques: { technique: string; name: string; reason: string }[];
};

export type AiCoverageResult = {
  context: AiAnalysisContext;
  gaps: { area: string; risk: AiLevel; missingCases: string[]; recommendation: string }[];
  qaAnalysis?: QaAnalysis | null;
};

export type AiQaResult = { context: AiAnalysisContext; analysis: QaAnalysis };
