import {
  type Acknowledgement,
  agreesWithRun,
  type RunFence,
} from '../../../shared/contracts/discovery/run-fence.ts';
import { ensure } from './ensure.ts';

/** Where a run stands, as the next command about it has to name it. */
export const fenceOfRun = ({
  version,
  executionEpoch,
}: {
  version: number;
  executionEpoch: number;
}): RunFence => ({ expectedRunVersion: version, executionEpoch });

/** Where the run stood when the service answered, also after others had moved it on. */
export const currentFence = ({
  currentRunVersion,
  currentExecutionEpoch,
}: Pick<Acknowledgement, 'currentRunVersion' | 'currentExecutionEpoch'>): RunFence => ({
  expectedRunVersion: currentRunVersion,
  executionEpoch: currentExecutionEpoch,
});

/** Where a write has brought the run. A repeated answer about a run that has moved on is refused. */
export function fenceAfter(answer: Acknowledgement): RunFence {
  ensure(agreesWithRun({ ...answer, replayed: false }), 'VERSION_CONFLICT');
  return { expectedRunVersion: answer.acceptedRunVersion, executionEpoch: answer.executionEpoch };
}

export const isSameFence = (first: RunFence, second: RunFence | null) =>
  first.expectedRunVersion === second?.expectedRunVersion && first.executionEpoch === second.executionEpoch;

export const isBehind = (fence: RunFence, other: RunFence) =>
  fence.expectedRunVersion < other.expectedRunVersion || fence.executionEpoch < other.executionEpoch;
