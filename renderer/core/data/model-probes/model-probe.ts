import { serviceNow } from '../../../../shared/contracts/service-time.ts';
import { api } from '../service-calls.ts';

/** The one model that all AI features of the desktop use. */
export const DISCOVERY_MODEL_ID = 'vrx/qwen3.8-flash';

export type ModelProbeRequest = { model: string; contractVersion: '1'; idempotencyKey: string };

/** Proves for some minutes that a model answers. Work that calls the model has to name the proof. */
export type ModelProbeReply = {
  model: string;
  actualModel: string;
  contractVersion: '1';
  /** Milliseconds since the epoch. */
  expiresAt: number;
  probeId: string;
};

/** Has the service call the model, which may cost something. */
export async function createModelProbe(
  projectId: string,
  body: ModelProbeRequest,
  signal?: AbortSignal,
): Promise<ModelProbeReply> {
  const path = `/projects/${encodeURIComponent(projectId)}/app-discovery/model-probes`;
  return (await api.post<ModelProbeReply>(path, body, { signal })).data;
}

/** Whether work may still name the proof. */
export const isProbeValid = ({ model, expiresAt }: ModelProbeReply): boolean =>
  model === DISCOVERY_MODEL_ID && expiresAt > serviceNow();
