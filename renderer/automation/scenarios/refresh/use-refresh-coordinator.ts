import { useIsMutating, useMutationState } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { DISCOVERY_MODEL_ID } from '../../../core/data/model-probes/model-probe.ts';
import { useProjectPermission } from '../../../core/data/projects/project-permission.ts';
import { useReload } from '../../../core/data/reading/use-reload.ts';
import { isFirstLoading, useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useGenerationCapabilities } from '../../../core/data/scenario-authoring/generation-capabilities.ts';
import {
  scenarioRefreshKeys,
  useScenarioRefreshMutations,
  useScenarioRefreshState,
} from '../../../core/data/scenario-authoring/use-scenario-refresh.ts';
import { isNotFound } from '../../../core/errors/is-not-found.ts';
import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';

const pauseBetweenJobsMs = 1000;

/**
 * Why the queue is paused: the code of a failed job, or the error of a request. What may have cost something waits for
 * the user; after a reading that failed the next one that works is enough.
 */
type Halt = { errorCode?: string; error?: unknown };

/** Works through a project's queue of scenario refreshes, one job at a time, for as long as the project is open. */
export function useRefreshCoordinator(projectId: string) {
  const scope = useDesktopScope();
  const { canWrite: mayWork } = useProjectPermission(projectId);
  const capabilities = useGenerationCapabilities(projectId, { enabled: mayWork, interval: 30_000 });
  const state = useScenarioRefreshState(projectId, undefined, mayWork);
  const { consume } = useScenarioRefreshMutations(projectId);
  const settingsKey = scenarioRefreshKeys.settings(scope, projectId);
  const isActive = useIsMutating({ mutationKey: settingsKey }) === 0 && mayWork;
  const [stop, setStop] = useState<Halt>();

  const [failedSave] = useMutationState({
    filters: { mutationKey: settingsKey, status: 'error' },
    select: (mutation) => mutation.state.error,
  }).slice(-1);
  useEffect(() => {
    if (failedSave) setStop({ error: failedSave });
  }, [failedSave]);
  const stateFailure = useStandingFailure(state);
  const readFailure = useStandingFailure(state, capabilities);
  const halt = stop ?? (readFailure ? { error: readFailure } : undefined);

  /** Readings from before `since` don't count, as the queue may have changed. */
  const [activation, setActivation] = useState<{ since: number; signal: AbortSignal }>();
  useEffect(() => {
    if (!isActive) return;
    const ending = new AbortController();
    setActivation({ since: Date.now(), signal: ending.signal });
    return () => {
      ending.abort();
      setActivation(undefined);
    };
  }, [isActive]);

  const { setting, queue } = state.data ?? {};
  const isOutdated = Boolean(setting?.enabled && setting.model && setting.model !== DISCOVERY_MODEL_ID);
  const isServed = capabilities.data?.enabled === true;
  const hasWork = queue && (queue.expired > 0 || (queue.processing === 0 && queue.ready > 0));
  const isDue =
    activation !== undefined &&
    state.dataUpdatedAt >= activation.since &&
    !state.isFetching &&
    Boolean(setting?.enabled && hasWork) &&
    isServed &&
    !isOutdated &&
    !halt &&
    !consume.isPending;

  const work = useEffectEvent(async () => {
    const { signal } = activation ?? {};
    if (!signal) return;
    try {
      const { job } = await consume.mutateAsync(signal);
      if (job?.status === 'FAILED' && !signal.aborted) {
        setStop({ errorCode: job.errorCode ?? 'INTERNAL_ERROR' });
      }
    } catch (error) {
      if (!signal.aborted) setStop({ error });
    }
  });
  // The time of the reading, so that each new one can start a job.
  const dueSince = isDue && state.dataUpdatedAt;
  useEffect(() => {
    if (!dueSince) return;
    const timer = setTimeout(work, pauseBetweenJobsMs);
    return () => clearTimeout(timer);
  }, [dueSince]);

  const { isReloading, reload } = useReload(async () => {
    const readings = await Promise.all([state.refetch(), capabilities.refetch()]);
    if (readings.every(({ isSuccess }) => isSuccess)) setStop(undefined);
  });

  return {
    // Hidden where the service doesn't know refreshes.
    isShown:
      mayWork &&
      !isFirstLoading(capabilities) &&
      (setting?.enabled === true || (stateFailure !== null && !isNotFound(stateFailure))),
    setting,
    queue,
    halt,
    isOutdated,
    /** The service has said that it writes no scenarios now. */
    isRefused: !isServed && !readFailure,
    isPaused: isOutdated || halt !== undefined || !isServed,
    isResuming: isReloading,
    resume: reload,
  };
}
