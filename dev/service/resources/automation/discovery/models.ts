import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { DiscoveryCapabilityReply } from '../../../../../shared/contracts/discovery/discovery-capabilities.ts';
import type { Clock } from '../../../core/clock.ts';
import { Uuid } from '../../../core/input.ts';
import { get, post, type Route } from '../../../core/routes.ts';
import type { Records } from '../../../records/records.ts';
import { refuseDiscovery } from './refuse-discovery.ts';
import { projectPath, reading, writing } from './run-routes.ts';

const tenMinutes = 600_000;

export const model = {
  id: 'vrx/qwen3.8-flash',
  name: 'Qwen 3.8 Flash',
  provider: 'vrx',
  imageSupport: 'SUPPORTED',
};

/** What the model calls itself when it answers. */
export const actualModel = `${model.id}-2026-11`;

const Probe = z.strictObject({
  model: z.string().trim().min(1).max(200),
  contractVersion: z.literal('1'),
  idempotencyKey: Uuid,
});

/** The one model behind everything that is written or explored by AI. */
export const modelRoutes: Route[] = [
  get(`${projectPath}/capabilities`, reading, () =>
    DiscoveryCapabilityReply.parse({
      protocolVersion: 4,
      contractVersions: ['1'],
      platforms: ['ANDROID', 'IOS', 'WEB'],
      enabled: true,
      supportsDeviceReplacement: true,
    }),
  ),

  get(`${projectPath}/models`, reading, () => ({ models: [model], defaultModel: model.id })),

  /** The proof begins with its end, so that a client can tell when to ask for another one. */
  post(
    `${projectPath}/model-probes`,
    { ...writing, body: Probe, once: 'api.error.appDiscovery.versionConflict' },
    ({ project, user, body: { model: wanted, contractVersion }, db, clock }) => {
      if (wanted !== model.id) refuseDiscovery('MODEL_UNAVAILABLE');
      const expiresAt = clock.now() + tenMinutes;
      const nonce = randomUUID();
      const probeId = `${Buffer.from(JSON.stringify({ expiresAt })).toString('base64url')}.${nonce}`;
      db.modelProbes.add({ projectId: project.id, userId: user.id, model: wanted, probeId, expiresAt });
      const usage = { promptTokens: 212, completionTokens: 18, totalTokens: 230 };
      return { model: wanted, actualModel, contractVersion, expiresAt, nonce, attempts: 1, usage, probeId };
    },
  ),
];

/** Work for a model needs a fresh proof that it answers this user in this project. */
export function mustBeProven(
  db: Records,
  clock: Clock,
  proof: { projectId: string; userId: string; model: string; probeId: string },
): void {
  const probe = db.modelProbes.where(proof).first();
  if (!probe || probe.expiresAt <= clock.now()) refuseDiscovery('MODEL_UNAVAILABLE');
}
