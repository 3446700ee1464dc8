import { useMemo, useState } from 'react';
import { useLastingWork } from '../../../core/session/kept-work.ts';
import { hasUnsavedSteps, newScenarioWork, type ScenarioWork } from './scenario-work.ts';
import { createStepEdits } from './steps/create-step-edits.ts';
import { useScenarioPlace } from './use-scenario-place.ts';

/** The draft that is being written, and the functions that change its steps. These stay the same between renders. */
export function useScenarioWork(projectId: string) {
  const readWork = (): ScenarioWork => work;
  const isUnsaved = (): boolean => hasUnsavedSteps(work, place.app);
  const kept = useLastingWork('scenario-editor', readWork, isUnsaved);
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
  return { work, setWork, edits, place };
}

export type SetWork = ReturnType<typeof useScenarioWork>['setWork'];
