export type AiGenerationMode = 'pipeline' | 'fast';

export type AiTestCaseProfile = {
  id: string;
  /** May be empty; the model's name then stands for it. */
  name: string;
  model: string;
  provider: string;
  /** Offered, but not to be used now. */
  disabled: boolean;
};

export type AiTestCaseDraftStep = {
  id: string;
  title: string | null;
  descriptionHTML: string;
  /** The design that the step shows. */
  sceneId: string | null;
  status: string;
};

export type AiTestCaseDraft = {
  id: string;
  title: string;
  /** Absent from a draft that is a title only. */
  description?: string | null;
  steps: AiTestCaseDraftStep[];
};

export type AiTestCaseDraftRequest = {
  profileId: string;
  mode: AiGenerationMode;
  featureDescription: string;
  designIds: string[];
  ruleIds: string[];
  /** A new one for every submission: the service charges and answers each once. */
  requestKey: string;
  /** Only for detailed drafts. */
  maxSteps?: number;
  existingDraftTitles?: string[];
};

/** The unit of a run that is paid with a trial ticket; any other counts credits. */
export const trialTicket = 'TRIAL_TICKET';

export type AiTestCaseDraftResult = {
  drafts: AiTestCaseDraft[];
  /** How much of the project the model was given. */
  context: { designs: number; rules: number; connections: number };
  credits?: { unit: string; charged: number; balance: number; trialBalance: number } | null;
  usedProfileId?: string | null;
  warning?: string | null;
};

export const MAX_REVIEW_DRAFTS = 30;
