import { randomUUID } from 'node:crypto';
import type {
  CancelReply,
  CancelRequest,
} from '../../../shared/contracts/discovery/discovery-cancellation.ts';
import type {
  CancelIntent,
  DiscoveryRunRef,
} from '../../../shared/contracts/discovery/discovery-requests.ts';
import { codeOf } from '../../core/diagnostics/request-log.ts';
import { sendPastBusy } from '../run/send-past-busy.ts';
import type { DiscoveryRunControl } from '../service/discovery-run-control.ts';

const mostRefusals = 3;

/** A stop as the user wants it, with the request that may have reached the service already. */
export type WantedStop = { intent: CancelIntent; request?: CancelRequest | undefined };

/**
 * Cancels a run in the user's name. The same request goes out until the service answers; only when the run has moved
 * meanwhile is there a new one.
 */
export async function cancelRun(
  control: Pick<DiscoveryRunControl, 'readRun' | 'submit'>,
  run: DiscoveryRunRef,
  stop: WantedStop,
  signal: AbortSignal,
): Promise<CancelReply> {
  for (let refusals = 1; ; refusals += 1) {
    if (!stop.request) {
      const { version } = await sendPastBusy(signal, () => control.readRun(run, signal));
      stop.request = { ...stop.intent, expectedRunVersion: version };
    }
    const { request } = stop;
    try {
      return await sendPastBusy(signal, () => control.submit(run, request, signal));
    } catch (error) {
      if (codeOf(error) !== 'VERSION_CONFLICT' || refusals === mostRefusals) throw error;
      stop.intent = { ...stop.intent, idempotencyKey: randomUUID() };
      stop.request = undefined;
    }
  }
}
