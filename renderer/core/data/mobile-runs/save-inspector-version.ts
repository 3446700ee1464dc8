import type { InspectorSaveRequest } from '../../../../shared/contracts/devices/inspector.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { RequestFailure } from '../../transport/request-failure.ts';
import type { ApiEnvelope } from '../../transport/require-data.ts';
import type { ScenarioVersion } from './mobile-run-records.ts';

/** The main process could not check the picked elements, or was not asked. */
export class InspectorSaveUnavailableError extends Error {
  override readonly name = 'InspectorSaveUnavailableError';
}

/** Saves a scenario by way of the main process, which finds its picked elements on the device once more. */
export async function saveInspectorVersion(body: InspectorSaveRequest): Promise<ScenarioVersion> {
  const reply = await askMainProcess(body);
  if (reply.status === 200) return (reply.data as ApiEnvelope<ScenarioVersion>).data;
  // Reads like a request that the service refused, so that its message key is shown.
  throw new RequestFailure('Inspector save failed', reply);
}

async function askMainProcess(body: InspectorSaveRequest) {
  try {
    return await getDesktopBridge().saveInspectorScenario(body);
  } catch (cause) {
    throw new InspectorSaveUnavailableError(undefined, { cause });
  }
}
