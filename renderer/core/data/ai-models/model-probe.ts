import { z } from 'zod';
import { requireData } from '../../transport/require-data.ts';
import { api } from '../service-calls.ts';

/** The one model that the desktop's AI features use. */
export const DISCOVERY_MODEL_ID = 'vrx/qwen3.8-flash';

/** Proves for a while that the model answers; requests to it name the probe. */
export const ProbeReceipt = z.object({
  model: z.string(),
  /** The one that answered for it. */
  actualModel: z.string(),
  contractVersion: z.literal('1'),
  /** Milliseconds since the epoch. */
  expiresAt: z.number(),
  probeId: z.string().min(1).max(4096),
});
export type ProbeReceipt = z.infer<typeof ProbeReceipt>;

export type ModelProbeRequest = { model: string; contractVersion: '1'; idempotencyKey: string };

/** Asks the model for a sign of life, which costs credits once for each key. */
export const createModelProbe = async (projectId: string, body: ModelProbeRequest, signal?: AbortSignal) => {
  const path = `/projects/${encodeURIComponent(projectId)}/app-discovery/model-probes`;
  const options = { timeout: 55_000, signal, shape: ProbeReceipt };
  return requireData((await api.post<ProbeReceipt>(path, body, options)).data);
};
