import { useRef, useState } from 'react';
import { useAbortOnUnmount } from '../../../core/data/ai-cases/use-abort-on-unmount.ts';
import { AutomationConsentCancelledError } from '../../../core/data/computer/ask-automation-consent.ts';
import { useRepeatableCreate } from '../../../core/data/repeatable-create.ts';
import { isCancelled } from '../../../core/transport/request-failure.ts';
import { prepareWorker } from '../../devices/connection/prepare-worker.ts';
import { useEngineInstallation } from '../../devices/engine/use-engine-installation.tsx';
import { explainDeviceFailure } from '../../devices/explain-device-failure.ts';
import type { ScenarioWork } from './scenario-work.ts';
import { LostStepsError, type ScenarioSaving } from './use-scenario-saving.ts';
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

/** The user said no, has left the screen or the session, or sees at the steps what is wrong. */
const isExpected = (error: unknown) =>
  error instanceof AutomationConsentCancelledError ||
  error instanceof LostStepsError ||
  isCancelled(error) ||
  (error instanceof DOMException && error.name === 'AbortError');

/** Saves the draft and tries its steps, one action at a time and only while the draft has no faults. */
export function useScenarioActions({ work, setWork, saving, trial, check }: Options) {
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  const request = useRepeatableCreate();
  const { installEngine, installationDialog } = useEngineInstallation('run');
  const withSignal = useAbortOnUnmount();
  const { device, phone, worker } = trial;
  const { projectId } = work.draft;

  async function run(action: () => Promise<unknown>): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsBusy(true);
    setFailure(undefined);
    try {
      await action();
    } catch (error) {
      if (!isExpected(error)) setFailure(explainDeviceFailure(error));
    } finally {
      isRunning.current = false;
      setIsBusy(false);
    }
  }

  async function queueTrial(stepId: string, signal: AbortSignal): Promise<void> {
    if (!device || !phone) return;
    // An open capture holds the device. Elements that were picked on it can only be saved before it is closed.
    const early = saving.holdsDevice ? await saving.saveScenarioDraft(false) : undefined;
    await saving.leaveDevice();
    // A trial that no worker can take would only wait.
    const start = await prepareWorker(projectId, phone, { installEngine, signal });
    const { id } = early ?? (await saving.saveScenarioDraft(false));
    signal.throwIfAborted();
    const body = { projectId, scenarioVersionId: id, targetDeviceId: device.value, stepId };
    const run = await request.send(body, saving.trial.mutateAsync);
    setWork((last) => ({ ...last, trialRunId: run.id }));
    if (start) await worker.start.mutateAsync(start);
  }

  async function startWorker(signal: AbortSignal): Promise<void> {
    const start = phone && (await prepareWorker(projectId, phone, { installEngine, signal }));
    if (start) await worker.start.mutateAsync(start);
  }

  return {
    isBusy,
    failure,
    /** Forgets the last failure and request when another draft is opened. */
    reset: () => {
      setFailure(undefined);
      request.forget();
    },
    save: () => {
      if (check()) void run(() => saving.saveScenarioDraft(true));
    },
    tryStep: (stepId: string) => {
      if (!trial.refusal && check()) void run(() => withSignal((signal) => queueTrial(stepId, signal)));
    },
    startWorker: () => void run(() => withSignal(startWorker)),
    installationDialog,
  };
}
