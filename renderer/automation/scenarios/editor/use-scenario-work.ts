import { useMemo, useState } from 'react';
import { useLastingWork } from '../../../core/forms/kept-work.ts';
import type { ScenarioWork } from './scenario-work.ts';
import { startWork } from './scenario-work.ts';
import {
  addStep,
  changeStep,
  duplicateStep,
  indexOfSelected,
  moveStep,
  removeStep,
  type StepChange,
  type Steps,
} from './step-edits.ts';

/** What is being written, and every way to change its steps. None of these ways changes with the work. */
export function useScenarioWork() {
  const kept: ScenarioWork | undefined = useLastingWork('scenario-editor', (): ScenarioWork => work);
  const [work, setWork] = useState(kept ?? startWork());

  const edits = useMemo(() => {
    const edit = (change: (from: Steps) => Steps) =>
      setWork((last) => {
        const from = { steps: last.draft.steps, selectedId: last.selectedId };
        const { steps, selectedId } = change(from);
        const isSame = steps === from.steps;
        return { ...last, draft: isSame ? last.draft : { ...last.draft, steps }, selectedId };
      });
    return {
      add: () => edit(addStep),
      duplicate: () => edit(duplicateStep),
      remove: () => edit(removeStep),
      move: (by: -1 | 1) => edit((from) => moveStep(from, by)),
      change: (id: string, change: StepChange) => edit((from) => changeStep(from, id, change)),
      select: (selectedId: string) => edit((from) => ({ ...from, selectedId })),
      selectNext: (by: -1 | 1) =>
        edit((from) => {
          const next = from.steps[indexOfSelected(from) + by];
          return next ? { ...from, selectedId: next.id } : from;
        }),
    };
  }, []);

  return { work, setWork, edits };
}

export type SetWork = ReturnType<typeof useScenarioWork>['setWork'];
export type StepEdits = ReturnType<typeof useScenarioWork>['edits'];
