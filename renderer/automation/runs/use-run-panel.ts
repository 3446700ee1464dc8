/*
 * Joins the run being prepared and the run being followed into one state for the panel. The
 * preparation feeds the orders; a queued run's id comes back through `onQueued` into `runId`,
 * which goes into the preparation again so that its queries follow that run. The followed run in
 * turn holds back the next one until it has ended. The last project and run are kept per scope,
 * for when nothing else is asked for.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { announce } from '../../core/controls/news/announce.ts';
import { isDeviceReleased } from '../../core/data/mobile-runs/is-device-released.ts';
import { lastKnown } from '../../core/data/mobile-runs/last-known.ts';
import { type MobileRun, TERMINAL_RUN_STATUSES } from '../../core/data/mobile-runs/mobile-run-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { useDesktopScope } from '../../core/session/use-desktop-scope.ts';
import { useOnlineStatus } from '../../core/transport/online-status.ts';
import type { RunnerTarget } from '../runner-batch/runner-target-select.tsx';
import { lastSelection } from './last-selection.ts';
import { refuseRun } from './preparation/refuse-run.ts';
import { changeChoice, emptyChoice, type RunChoice } from './preparation/run-choice.ts';
import { useRunPreparation } from './preparation/use-run-preparation.ts';
import type { RunPanelProps } from './run-panel-props.ts';
import { useRunOrders } from './use-run-orders.ts';
import { useTrackedActions } from './use-tracked-actions.ts';

/** The state of the run panel: the run that is being prepared, and the one that is followed. */
export function useRunPanel(props: RunPanelProps) {
  const isOnline = useOnlineStatus();
  const scope = useDesktopScope();
  const { t } = useTranslation();
  const { isActive, selectedRun, initialTarget } = props;
  const last = lastSelection(scope);
  const firstProjectId = props.projectId || last.readProject();
  const request = selectedRun ?? initialTarget;
  // A request decides alone, even when it names no run: an initial target without a selected run
  // starts with an empty id, not with the run that was followed last.
  const [runId, setRunId] = useState(() => {
    if (request) return selectedRun?.runId ?? '';
    return last.readRun(firstProjectId);
  });
  /** The run that the user has just asked for, here or elsewhere. */
  const [soughtRunId, setSoughtRunId] = useState(selectedRun?.runId);
  const [attemptId, setAttemptId] = useState('');
  const [target, setTarget] = useState<RunnerTarget>();

  const preparation = useRunPreparation(
    props,
    () => emptyChoice(request?.projectId ?? firstProjectId, initialTarget?.testCaseId),
    runId,
  );
  const { choice, setChoice, version, runs } = preparation;
  const run = lastKnown(runs.run);

  // The attempt belongs to the run followed before, so it is cleared. The run is remembered under
  // the project that is chosen now.
  const selectRun = (id: string) => {
    setRunId(id);
    setAttemptId('');
    last.keepRun(choice.projectId, id);
  };
  const work = useTrackedActions();
  const orders = useRunOrders({
    preparation,
    target,
    submit: work.submit,
    onQueued: (id) => {
      announce(t('scenarioGeneration.execution.QUEUED'));
      selectRun(id);
      setSoughtRunId(id);
    },
    onRetried: setAttemptId,
  });
  // Works on the latest known choice, so two changes in a row don't undo each other. Each change
  // also forgets the last request, since a different choice must queue a new run. A new project
  // brings back the run last followed there.
  const change = <Field extends keyof RunChoice>(field: Field, value: RunChoice[Field]) => {
    setChoice((known) => changeChoice(known, field, value));
    orders.forgetKey();
    if (field !== 'projectId') return;
    const projectId = String(value);
    last.keepProject(projectId);
    setRunId(last.readRun(projectId));
    setAttemptId('');
  };

  // `refuseRun` gets null when there is no initial target, and undefined when there is one but no
  // record has been set for it yet.
  const refusal = refuseRun(preparation, isOnline, initialTarget ? target : null);
  // A run counts as followed until it has been read successfully with an ended status. While it
  // loads or can't be read, queueing is therefore refused too. An empty id means that there is
  // nothing to wait for.
  const isFollowing = runId !== '' && !(runs.run.isSuccess && run && hasEnded(run));
  const queueRefusal = refusal ?? (isFollowing ? 'desktopRun.runNotEnded' : undefined);
  // The first reason that applies wins: the device isn't released, the run is of another version
  // than the chosen one or wasn't read, it belongs to another record than the target, and last
  // whatever refuses any run.
  const refuseRetry = (ended: MobileRun): MessageKey | undefined => {
    if (!isDeviceReleased(ended)) return 'desktopRun.retryCleanupRequired';
    if (ended.scenarioVersionId !== version?.id || !runs.run.isSuccess) return 'desktopRun.retryNotice';
    const isForTarget =
      ended.testRunnerId === target?.testRunnerId && ended.testCaseRecordId === target?.testCaseRecordId;
    return initialTarget && !isForTarget ? 'desktopRun.retryRecordRequired' : refusal;
  };

  // A run that a test case has asked for is queued by itself, once everything is chosen.
  const hasStarted = useRef(false);
  const canStart = initialTarget !== undefined && isActive && !queueRefusal;
  const queue = useEffectEvent(orders.queue);
  // `canStart` turns false while the queued run is followed and can turn true again when that run
  // ends. The ref keeps this from queueing a second run. It is set before the call and never
  // reset, so a failed start isn't tried again by itself.
  useEffect(() => {
    if (!canStart || hasStarted.current) return;
    hasStarted.current = true;
    void queue();
  }, [canStart]);

  return {
    preparation,
    change,
    setTarget,
    refusal,
    queueRefusal,
    refuseRetry,
    orders,
    work,
    runId,
    selectRun,
    soughtRunId,
    run,
    attemptId,
    setAttemptId,
  };
}

export type RunPanelState = ReturnType<typeof useRunPanel>;

const hasEnded = ({ status }: MobileRun) => TERMINAL_RUN_STATUSES.includes(status);
