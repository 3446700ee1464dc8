import { useState } from 'react';
import type { InspectorSaveRequest } from '../../../../shared/contracts/devices/inspector.ts';
import type { ScenarioVersion } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { buildScenarioDefinition } from '../../../core/data/scenarios/scenario-definition.ts';
import { useScenarioVersionMutations } from '../../../core/data/scenarios/use-scenario-version-mutations.ts';
import { closeCapture } from './close-capture.ts';
import { type ScenarioWork, scenarioFingerprint } from './scenario-work.ts';
import { findLostSteps } from './steps/draft-faults.ts';
import type { ScenarioPlace } from './use-scenario-place.ts';
import type { ScenarioEdits } from './use-scenario-work.ts';

type Options = {
  place: ScenarioPlace;
  work: ScenarioWork;
  noteStored: ScenarioEdits['noteStored'];
};

/** The editor marks the steps concerned. */
export class LostStepsError extends Error {
  override readonly name = 'LostStepsError';
}

/** Stores the draft as a version that never changes. */
export function useScenarioSaving({ place, work, noteStored }: Options) {
  const { draft, stored, picks } = work;
  const { save, trial } = useScenarioVersionMutations(draft.projectId);
  /** The capture whose elements can still be found on the device. */
  const [openCaptureId, setOpenCaptureId] = useState<string>();
  const [hasCleanupFailed, setHasCleanupFailed] = useState(false);
  /** Counts the closed captures: after each, the capture panel starts afresh. */
  const [usedCaptures, setUsedCaptures] = useState(0);

  const targets: InspectorSaveRequest['targets'] = draft.steps.flatMap(({ id: stepId }) => {
    const pick = picks[stepId];
    if (!pick || pick.captureId !== openCaptureId) return [];
    const { captureId, elementId, strategy } = pick;
    return [{ stepId, captureId, elementId, strategy }];
  });

  /** Closes the capture whose elements are saved, or no longer wanted. */
  async function leaveDevice(): Promise<void> {
    if (!openCaptureId) return;
    setHasCleanupFailed(!(await closeCapture(openCaptureId)));
    setOpenCaptureId(undefined);
    setUsedCaptures((count) => count + 1);
  }

  /** Answers a stored version of the draft, and stores a new one when that is forced or the draft has changed. */
  async function saveScenarioDraft(isForced: boolean): Promise<ScenarioVersion> {
    const { app } = place;
    if (!place.isReady || !app) throw new Error('INVALID_SCENARIO_CONTEXT');
    const fingerprint = scenarioFingerprint(draft, app);
    if (!isForced && stored?.fingerprint === fingerprint && targets.length === 0) return stored.version;

    // Somebody may have removed a step since the test case was read.
    const { data: testCase } = await place.testCase.refetch();
    const tcStepIds = testCase && new Set(testCase.steps.map(({ id }) => id));
    if (findLostSteps(draft, tcStepIds).length > 0) throw new LostStepsError();

    setHasCleanupFailed(false);
    const { projectId, testCaseId } = draft;
    const definition = buildScenarioDefinition(draft, app);
    try {
      const version = await save.mutateAsync({ projectId, testCaseId, definition, targets });
      noteStored((last) => ({
        ...last,
        stored: { fingerprint, version },
        savedDraft: draft,
        isChecked: false,
        picks: {},
        versionId: version.id,
      }));
      return version;
    } finally {
      if (targets.length > 0) {
        await leaveDevice();
      }
    }
  }

  return {
    saveScenarioDraft,
    leaveDevice,
    holdsDevice: openCaptureId !== undefined,
    trial,
    setOpenCaptureId,
    hasCleanupFailed,
    usedCaptures,
    isPending: save.isPending || trial.isPending,
  };
}

export type ScenarioSaving = ReturnType<typeof useScenarioSaving>;
