import { WorkerTask } from '../../../../shared/contracts/mobile-runs/mobile-run.ts';
import type { WorkerState } from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import type { DesktopScope } from '../../transport/desktop-scope.ts';

/** The worker's run, when it belongs to this account: the worker outlives a sign-out. */
export function parseWorkerTask(value: unknown, scope: DesktopScope): WorkerTask | null {
  const { data: task } = WorkerTask.safeParse(value);
  return task && task.userId === scope.userId && task.serverUrl === scope.serverUrl ? task : null;
}

export function sanitizeWorkerState({ task, ...state }: WorkerState, scope: DesktopScope): WorkerState {
  const ownTask = parseWorkerTask(task, scope);
  return ownTask ? { ...state, task: ownTask } : state;
}
