import { useMemo, useState } from 'react';
import { useLastingWork } from '../../../core/session/kept-work.ts';
import { newScenarioWork, type ScenarioWork } from './scenario-work.ts';
import { createStepEdits } from './steps/create-step-edits.ts';

/** The draft that is being written, and the functions that change its steps. These stay the same between renders. */
export function useScenarioWork(projectId: string) {
  const kept: ScenarioWork | undefined = useLastingWork('scenario-editor', (): ScenarioWork => work);
  const [work, setWork] = useState(kept ?? newScenarioWork({ projectId }));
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
  return { work, setWork, edits };
}

export type SetWork = ReturnType<typeof useScenarioWork>['setWork'];
