import { createHash } from 'node:crypto';
import { z } from 'zod';
import { DiscoveryRef } from '../../../shared/contracts/primitives.ts';
import { openSecureStore, type SecureFolder } from '../../core/storage/secure-json-store.ts';

function isServerAddress(text: string): boolean {
  const url = URL.parse(text);
  return url !== null && /^https?:$/.test(url.protocol) && url.href === `${url.origin}/`;
}

/** The signed-in user who has started a run. */
export const RunOwner = z.strictObject({
  serverUrl: z
    .string()
    .max(2000)
    .refine(isServerAddress)
    .transform((text) => new URL(text).origin),
  userId: DiscoveryRef,
});
export type RunOwner = z.infer<typeof RunOwner>;

/** Names one run of one user, driven by one agent: the key of everything that is kept of it here. */
export const DiscoveryScope = z.strictObject({
  ...RunOwner.shape,
  agentId: DiscoveryRef,
  projectId: DiscoveryRef,
  runId: DiscoveryRef,
});
export type DiscoveryScope = z.infer<typeof DiscoveryScope>;

export const sha256Hex = (data: string | Uint8Array) => createHash('sha256').update(data).digest('hex');

/** What is kept of a run until its clean-up is confirmed. */
export const runFileKinds = ['actions', 'native', 'assets', 'asset-intent'] as const;

export function runFileName(kind: (typeof runFileKinds)[number], scope: DiscoveryScope): string {
  return `discovery-${kind}-${sha256Hex(JSON.stringify(DiscoveryScope.parse(scope)))}.enc`;
}

/** A file that survives a power loss: what it says decides whether an action may be done again. */
export const openRunFile = (
  folder: SecureFolder,
  kind: (typeof runFileKinds)[number],
  scope: DiscoveryScope,
) => openSecureStore(folder, runFileName(kind, scope), { durable: true });
