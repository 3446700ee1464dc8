/*
 * Binds the pure functions of the step edits to one `edit`, which is given a function from the old
 * steps to the new ones.
 */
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

/** The functions that change the steps, each of which stores its change through `edit`. */
export const createStepEdits = (edit: (change: (from: Steps) => Steps) => void) => ({
  add: () => edit(addStep),
  duplicate: () => edit(duplicateStep),
  remove: () => edit(removeStep),
  move: (by: -1 | 1) => edit((from) => moveStep(from, by)),
  change: (id: string, change: StepChange) => edit((from) => changeStep(from, id, change)),
  select: (selectedId: string) => edit((from) => ({ ...from, selectedId })),
  selectNext: (by: -1 | 1) =>
    edit((from) => {
      // With nothing selected the index is -1, so 1 leads to the first step and -1 to none. Past
      // either end the same object is returned.
      const next = from.steps[indexOfSelected(from) + by];
      return next ? { ...from, selectedId: next.id } : from;
    }),
});

export type StepEdits = ReturnType<typeof createStepEdits>;
