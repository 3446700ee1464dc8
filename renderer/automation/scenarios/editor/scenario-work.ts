import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { buildScenarioDefinition } from '../../../core/data/scenarios/scenario-definition.ts';
import {
  defaultScenarioEditorValues,
  type ScenarioDraft,
} from '../../../core/data/scenarios/scenario-draft.ts';
import type { PickedTarget } from '../../inspector/element-target.ts';

/** Everything that is kept while the user is at another tool. */
export type ScenarioWork = {
  draft: ScenarioDraft;
  /** The step whose details are shown. */
  selectedId: string;
  /** The version that the draft was last saved as or loaded from. A trial of the unchanged scenario uses it. */
  stored?: { fingerprint: string; version: ScenarioVersion };
  /** The draft that the last save of this editor stored. */
  savedDraft?: ScenarioDraft;
  /** Faults show from the first attempt to save on. */
  isChecked: boolean;
  /** The element that was last picked for each step. */
  picks: Record<string, PickedTarget>;
  versionId: string;
  /** The device's id at the service. */
  trialDeviceId: string;
  trialRunId: string;
};

export const newScenarioWork = (place: Partial<ScenarioDraft> = {}): ScenarioWork => ({
  draft: { ...defaultScenarioEditorValues, ...place },
  selectedId: '',
  isChecked: false,
  picks: {},
  versionId: '',
  trialDeviceId: '',
  trialRunId: '',
});

export function hasUnsavedSteps({ draft, savedDraft, stored }: ScenarioWork, app: MobileApp | undefined) {
  if (draft.steps.length === 0 || draft === savedDraft) return false;
  return !app || stored?.fingerprint !== scenarioFingerprint(draft, app);
}

/** Two drafts are the same scenario exactly when their fingerprints are equal. */
export const scenarioFingerprint = (draft: ScenarioDraft, app: MobileApp) =>
  JSON.stringify(buildScenarioDefinition(draft, app));
