import { useConfirmDiscard } from '../../../core/controls/dialogs/confirm-discard.tsx';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { readScenarioDefinition } from '../../../core/data/scenarios/scenario-definition.ts';
import type { ScenarioDraft } from '../../../core/data/scenarios/scenario-draft.ts';
import { hasUnsavedSteps, newScenarioWork, type ScenarioWork, scenarioFingerprint } from './scenario-work.ts';
import { element } from './steps/editor-classes.ts';
import type { AskedTestCase } from './use-asked-test-case.ts';
import type { ScenarioPlace } from './use-scenario-place.ts';
import type { SetWork } from './use-scenario-work.ts';

type Options = {
  work: ScenarioWork;
  setWork: SetWork;
  place: ScenarioPlace;
  /** Called when another draft replaces this one. */
  onReplace: () => void;
  /** Called when the app of a version isn't registered in the project. */
  onUnknownApp: () => void;
};

/** Changes what the scenario is for, and loads saved versions. It asks before unsaved steps are lost. */
export function useDraftChoices({ work, setWork, place, onReplace, onUnknownApp }: Options) {
  const confirmDiscard = useConfirmDiscard();
  const { draft } = work;
  const { app, apps } = place;

  function replace(next: ScenarioWork): void {
    const take = () => {
      setWork(next);
      onReplace();
    };
    if (hasUnsavedSteps(work, app))
      confirmDiscard({ messageClass: element('discard-message'), onDiscard: take });
    else take();
  }

  function load(version: ScenarioVersion, isNew: boolean): void {
    const loaded = readScenarioDefinition(version.definition, draft, apps.data ?? []);
    const loadedApp = apps.data?.find(({ id }) => id === loaded?.appId);
    if (!loaded || !loadedApp) {
      onUnknownApp();
      return;
    }
    replace({
      ...newScenarioWork(),
      draft: loaded,
      selectedId: loaded.steps[0]?.id ?? '',
      stored: { fingerprint: scenarioFingerprint(loaded, loadedApp), version },
      ...(isNew && { savedDraft: loaded }),
      versionId: version.id,
      trialRunId: work.trialRunId,
    });
  }

  return {
    chooseProject: (projectId: string) => replace(newScenarioWork({ projectId })),
    chooseTestCase: (testCaseId: string) => {
      const { projectId, appId } = draft;
      replace({ ...newScenarioWork({ projectId, appId, testCaseId }), trialDeviceId: work.trialDeviceId });
    },
    /** Keeps the draft if it is for this test case already. */
    openTestCase: ({ projectId, testCaseId, versionId = '' }: AskedTestCase) => {
      if (projectId === draft.projectId && testCaseId === draft.testCaseId) {
        if (versionId) setWork((last) => ({ ...last, versionId }));
        return;
      }
      const appId = projectId === draft.projectId ? draft.appId : '';
      replace({ ...newScenarioWork({ projectId, appId, testCaseId }), versionId });
    },
    chooseApp: (appId: string) =>
      setWork((last) => ({ ...last, draft: { ...last.draft, appId }, trialDeviceId: '' })),
    chooseStartMode: (startMode: ScenarioDraft['startMode']) =>
      setWork((last) => ({ ...last, draft: { ...last.draft, startMode } })),
    chooseVersion: (versionId: string) => setWork((last) => ({ ...last, versionId })),
    chooseTrialDevice: (trialDeviceId: string | null) =>
      setWork((last) => ({ ...last, trialDeviceId: trialDeviceId ?? '' })),
    loadScenarioVersion: (version: ScenarioVersion) => load(version, false),
    /** Loads a version that was just written by AI. */
    takeAcceptedVersion: (version: ScenarioVersion) => load(version, true),
  };
}
