import { randomUUID } from 'node:crypto';
import { RejectedRequestError } from '../service-client/rejected-request-error.ts';
import type { WebRunServerClient } from '../service-client/web-run-server-client.ts';

/** Cancels a run at the service, and tries once more if the run has changed just then. */
export async function cancelRun(
  control: Pick<WebRunServerClient, 'read' | 'cancel'>,
  runId: string,
): Promise<void> {
  const key = randomUUID();
  const attempt = async () => {
    const { run } = await control.read(runId);
    await control.cancel(runId, run.version, key);
  };
  try {
    await attempt();
  } catch (error) {
    if (!(error instanceof RejectedRequestError && error.status === 409)) throw error;
    await attempt();
  }
}
