import { useMemo, useState } from 'react';
import { changeLastingWork, useLastingWork } from '../../../core/session/kept-work.ts';
import { hasUnsavedSteps, newScenarioWork, type ScenarioWork } from './scenario-work.ts';
import { createStepEdits } from './steps/create-step-edits.ts';
import { useScenarioPlace } from './use-scenario-place.ts';

const name = 'scenario-editor';

/** The draft that is being written, and the functions that change its steps. These stay the same between renders. */
export function useScenarioWork(projectId: string) {
  const readWork = (): ScenarioWork => work;
  const isUnsaved = (): boolean => hasUnsavedSteps(work, place.app);
  const kept = useLastingWork(name, readWork, isUnsaved);
  const [work, setWork] = useState<ScenarioWork>(kept ?? newScenarioWork({ projectId }));
  const place = useScenarioPlace(work.draft);
  const edits = useMemo(
    () =>
      createStepEdits((change) =>
        setWork((last) => {
          const from = { steps: last.draft.steps, selectedId: last.selectedId };
          const { steps, selectedId } = change(from);
          const draft = steps === from.steps ? last.draft : { ...last.draft, steps };
          return { ...last, draft, selectedId };
        }),
      ),
    [],
  );
  /** Notes what was stored, also when the user has gone to another tool meanwhile. */
  const noteStored = (change: (last: ScenarioWork) => ScenarioWork): void => {
    setWork(change);
    changeLastingWork(name, change, (changed) => hasUnsavedSteps(changed, place.app));
  };
  return { work, setWork, noteStored, edits, place };
}

export type ScenarioEdits = ReturnType<typeof useScenarioWork>;
export type SetWork = ScenarioEdits['setWork'];
