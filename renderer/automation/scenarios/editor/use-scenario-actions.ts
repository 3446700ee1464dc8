import { useRef, useState } from 'react';
import { useRepeatableCreate } from '../../../core/data/repeatable-create.ts';
import { AutomationConsentCancelledError } from '../../../core/native-ports/devices/automation-consent.ts';
import type { ScenarioWork } from './scenario-work.ts';
import type { ScenarioSaving } from './use-scenario-saving.ts';
import type { SetWork } from './use-scenario-work.ts';
import type { TrialDevice } from './use-trial-device.ts';

type Options = {
  work: ScenarioWork;
  setWork: SetWork;
  saving: ScenarioSaving;
  trial: TrialDevice;
  /** Checks the draft, and leads to its first fault. */
  check: () => boolean;
};

/** Saves the draft and tries its steps: one of these at a time, and none of a faulty draft. */
export function useScenarioActions({ work, setWork, saving, trial, check }: Options) {
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  const request = useRepeatableCreate();
  const { device, worker } = trial;

  async function run(action: () => Promise<unknown>): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsBusy(true);
    setFailure(undefined);
    try {
      await action();
    } catch (error) {
      // The user said no, which is no failure.
      if (!(error instanceof AutomationConsentCancelledError)) setFailure(error);
    } finally {
      isRunning.current = false;
      setIsBusy(false);
    }
  }

  async function queueTrial(stepId: string): Promise<void> {
    if (!device) return;
    // A trial that no worker can take would only wait.
    const start = await worker.prepareStart({ deviceId: device.deviceId, platform: device.platform });
    const version = await saving.saveScenarioDraft(false);
    const { projectId } = work.draft;
    const body = { projectId, scenarioVersionId: version.id, targetDeviceId: device.value, stepId };
    const run = await request.send(body, saving.trial.mutateAsync);
    setWork((last) => ({ ...last, trialRunId: run.id }));
    if (start) await worker.start.mutateAsync(start);
  }

  return {
    isBusy,
    failure,
    /** For another draft. */
    reset: () => {
      setFailure(undefined);
      request.forget();
    },
    save: () => {
      if (check()) void run(() => saving.saveScenarioDraft(true));
    },
    tryStep: (stepId: string) => {
      if (!trial.refusal && check()) void run(() => queueTrial(stepId));
    },
    startWorker: () => {
      if (device) {
        const { deviceId, platform } = device;
        void run(() => worker.start.mutateAsync({ deviceId, platform }));
      }
    },
  };
}

export type ScenarioActions = ReturnType<typeof useScenarioActions>;
