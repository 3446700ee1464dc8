import type { MobileApp } from '../../../core/data/mobile-apps/mobile-app.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { buildScenarioDefinition } from '../../../core/data/scenarios/scenario-definition.ts';
import {
  defaultScenarioEditorValues,
  type ScenarioDraft,
} from '../../../core/data/scenarios/scenario-draft.ts';
import type { PickedTarget } from '../../inspector/element-target.ts';

/** Everything that a writer would miss after a look at another tool. */
export type ScenarioWork = {
  draft: ScenarioDraft;
  /** The step whose details are shown. */
  selectedId: string;
  /** As what the draft was last saved, or loaded; a trial of the same scenario needs no other version. */
  stored?: { fingerprint: string; version: ScenarioVersion };
  /** The draft that the last save of this editor stored. */
  savedDraft?: ScenarioDraft;
  /** Faults show from the first attempt to save on. */
  isChecked: boolean;
  /** The element that was last picked for each step. */
  picks: Record<string, PickedTarget>;
  versionId: string;
  /** As the service calls it. */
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

/** Two drafts are the same scenario exactly when their fingerprints are equal. */
export const scenarioFingerprint = (draft: ScenarioDraft, app: MobileApp) =>
  JSON.stringify(buildScenarioDefinition(draft, app));
