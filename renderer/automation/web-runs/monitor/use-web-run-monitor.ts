/*
 * Joins two sources about one run: the detail and context queries for what the service knows, and
 * the state that the main process reports for this computer. Comparing them decides whether the
 * run is here and whether it still occupies the machine, and that in turn decides which way a stop
 * takes. Everything leaves as one flat object, with the stop function and its flags spread into
 * it.
 */
import { useDocumentVisibility } from '@mantine/hooks';
import { isTerminalWebRun } from '../../../../shared/contracts/web-runs/web-run.ts';
import { useStandingFailure } from '../../../core/data/reading/use-standing-failure.ts';
import { useNativeWebRunState } from '../../../core/data/web-runs/use-native-web-run-state.ts';
import { useWebRunContext, useWebRunDetail } from '../../../core/data/web-runs/use-web-run-detail.ts';
import { useRunStop } from './use-run-stop.ts';

/** Everything that is known of a run: at the service, and on this computer if it is here. */
export function useWebRunMonitor(projectId: string, runId: string, enabled: boolean) {
  const isVisible = useDocumentVisibility() === 'visible';
  const detail = useWebRunDetail(projectId, runId, enabled, isVisible);
  const context = useWebRunContext(projectId, runId, enabled);
  const native = useNativeWebRunState(projectId, enabled, isVisible);

  const view = detail.data?.state;
  const run = view?.run;
  // Until the local state is read, projectId compares as undefined, so the run counts as not here.
  const isHere = native.data?.projectId === projectId && native.data.runId === runId;
  // Once cleanup is confirmed, isHere can stay true while isLocal turns false, and a stop then
  // goes through the service.
  const isLocal = isHere && !native.data?.cleanupConfirmed;
  const stopping = useRunStop({
    projectId,
    run,
    isLocal,
    readDetail: detail.refetch,
    readContext: context.refetch,
  });
  return {
    isVisible,
    detail,
    context,
    native,
    view,
    recentEvents: detail.data?.recentEvents ?? [],
    isTerminal: run !== undefined && isTerminalWebRun(run.status),
    isHere,
    isLocal,
    ...stopping,
    isDisconnected: useStandingFailure(detail, context) !== null,
    reconnect: () => Promise.all([detail.refetch(), context.refetch()]),
  };
}

export type WebRunMonitorState = ReturnType<typeof useWebRunMonitor>;
