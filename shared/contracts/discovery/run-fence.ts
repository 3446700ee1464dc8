import { z } from 'zod';
import { Version } from '../primitives.ts';
import { DiscoveryRunStatus } from './discovery-codes.ts';

/**
 * The state of a run that a command was built against. The service accepts a command only while the
 * run still stands there.
 */
export const RunFence = z.strictObject({ expectedRunVersion: Version, executionEpoch: Version });
export type RunFence = z.infer<typeof RunFence>;

/** Where the run stands when an acknowledgement is made; a replayed one repeats an earlier answer. */
export const currentRunFields = {
  currentRunVersion: Version,
  currentExecutionEpoch: Version,
  currentStatus: DiscoveryRunStatus,
  replayed: z.boolean(),
};

/** The service's answer to a write that moves the run. */
export type Acknowledgement = {
  acceptedRunVersion: number;
  executionEpoch: number;
  status: DiscoveryRunStatus;
  currentRunVersion: number;
  currentExecutionEpoch: number;
  currentStatus: DiscoveryRunStatus;
  replayed: boolean;
};

/** A fresh acknowledgement describes the run as it is now; a replayed one may lie behind, never ahead. */
export function agreesWithRun(ack: Acknowledgement): boolean {
  if (ack.replayed) {
    return ack.currentRunVersion >= ack.acceptedRunVersion && ack.currentExecutionEpoch >= ack.executionEpoch;
  }
  return (
    ack.currentRunVersion === ack.acceptedRunVersion &&
    ack.currentExecutionEpoch === ack.executionEpoch &&
    ack.currentStatus === ack.status
  );
}
