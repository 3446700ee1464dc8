import { z } from 'zod';
import { fetchAppiumValue } from './fetch-appium-value.ts';

const Status = z.object({
  ready: z.literal(true).optional().catch(undefined),
  build: z
    .object({ version: z.string().max(100).optional().catch(undefined) })
    .optional()
    .catch(undefined),
});

/** Whether the automation server takes sessions, and its version. One that cannot be reached takes none. */
export async function readServerStatus(
  origin: string,
  limits: { timeoutMs: number; signal?: AbortSignal },
): Promise<{ isReady: boolean; version?: string | undefined }> {
  try {
    const { value } = await fetchAppiumValue(`${origin}/status`, limits);
    const { ready = false, build } = Status.parse(value);
    return { isReady: ready, version: build?.version };
  } catch {
    limits.signal?.throwIfAborted();
    return { isReady: false };
  }
}
