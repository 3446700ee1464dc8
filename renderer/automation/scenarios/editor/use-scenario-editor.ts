import { notifications } from '@mantine/notifications';
import { type RefObject, useState } from 'react';
import { useStableActions } from '../../../core/controls/use-stable-actions.ts';
import { isFirstLoading } from '../../../core/data/reading/use-standing-failure.ts';
import { useTranslation } from '../../../core/language/use-translation.ts';
import type { PickedTarget } from '../../inspector/element-target.ts';
import { listTargetSteps } from './steps/list-target-steps.ts';
import { type AskedTestCaseProps, useAskedTestCase } from './use-asked-test-case.ts';
import { useDraftCheck } from './use-draft-check.ts';
import { useDraftChoices } from './use-draft-choices.ts';
import { useFieldFocus } from './use-field-focus.ts';
import { useScenarioActions } from './use-scenario-actions.ts';
import { useScenarioSaving } from './use-scenario-saving.ts';
import { useScenarioWork } from './use-scenario-work.ts';
import { useTrialDevice } from './use-trial-device.ts';

export type ScenarioEditorProps = AskedTestCaseProps & {
  /** The project that is chosen at first. */
  projectId: string;
};

/** The draft with everything that can be done to it. */
export function useScenarioEditor(
  { projectId, ...request }: ScenarioEditorProps,
  form: RefObject<HTMLFormElement | null>,
) {
  const { t } = useTranslation();
  const { work, setWork, noteStored, edits, place } = useScenarioWork(projectId);
  const { draft } = work;
  const focusField = useFieldFocus(form);
  const tcSteps = place.testCase.data?.steps;
  const { faults, check } = useDraftCheck({ work, setWork, tcSteps, focusField });

  const [isInspecting, setIsInspecting] = useState(false);
  const [isGenerating, setIsGenerating] = useState(false);
  const [isTargeting, setIsTargeting] = useState(false);
  const [hasUnknownApp, setHasUnknownApp] = useState(false);
  const saving = useScenarioSaving({ place, work, noteStored });
  const trial = useTrialDevice({
    projectId: draft.projectId,
    place,
    deviceId: work.trialDeviceId,
  });
  const running = useScenarioActions({ work, setWork, saving, trial, check });
  const choices = useDraftChoices({
    work,
    setWork,
    place,
    onReplace: () => {
      running.reset();
      setIsTargeting(false);
      setHasUnknownApp(false);
    },
    onUnknownApp: () => setHasUnknownApp(true),
  });

  const isBusy =
    running.isBusy || isInspecting || isGenerating || saving.isPending || trial.worker.start.isPending;
  // Whether the draft is saved can be told once its app is known.
  useAskedTestCase(request, !isBusy && !isFirstLoading(place.apps), choices.openTestCase);

  const targets = listTargetSteps(draft.steps, t);
  const targetId =
    isTargeting && targets.some(({ value }) => value === work.selectedId) ? work.selectedId : '';

  /** Gives the step the selector of the picked element. */
  function pick(target: PickedTarget): void {
    if (running.isBusy || !targetId) return;
    edits.change(targetId, { selectorStrategy: target.strategy, selectorValue: target.value });
    setWork((last) => ({ ...last, picks: { ...last.picks, [targetId]: target } }));
    // The notice names the step, which may be out of sight.
    const step = targets.find(({ value }) => value === targetId)?.label;
    notifications.show({ color: 'green', title: step, message: target.value, autoClose: 3000 });
  }

  const actions = useStableActions({
    ...choices,
    save: running.save,
    tryStep: running.tryStep,
    startWorker: running.startWorker,
    pick,
    focusField,
    focusFirstField: () => focusField('tcStepId'),
    /** Picked elements go to this step, and later to whichever step is selected. */
    chooseTarget: (stepId: string) => {
      setIsTargeting(stepId !== '');
      if (stepId) edits.select(stepId);
    },
    setOpenCaptureId: saving.setOpenCaptureId,
    setIsInspecting,
    setIsGenerating,
  });
  return {
    work,
    edits,
    place,
    tcSteps,
    faults,
    targets,
    /** The step that a picked element is for. */
    targetId,
    saving,
    trial,
    actions,
    failure: running.failure,
    installationDialog: running.installationDialog,
    isInvalid: faults.length > 0 || hasUnknownApp,
    isBusy,
  };
}

export type ScenarioEditorState = ReturnType<typeof useScenarioEditor>;
export type EditorActions = ScenarioEditorState['actions'];
