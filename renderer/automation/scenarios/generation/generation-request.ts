import type { GenerationRequest } from '../../../core/data/scenario-authoring/generation-records.ts';

type Content = Pick<
  GenerationRequest,
  'projectId' | 'testCaseId' | 'mappingRef' | 'model' | 'expectedSourceHash' | 'locale'
>;

/** What the user asks for, and the service's rules for it. When any of it changes, a new request is needed. */
export type Wish = { content: Content; reuseOnly: boolean; generationPolicy: unknown };

export type SentRequest = {
  fingerprint: string;
  request: GenerationRequest;
  /** The candidate that came of it; absent while no reply has come. */
  generationId?: string;
};

export const requestFingerprint = (wish: Wish): string => JSON.stringify(wish);

/**
 * Repeats the last request, with its key and probe, while the wish is the same: the service then answers what it has
 * made already and charges nothing.
 */
export function requestFor(
  wish: Wish,
  probeId: string | undefined,
  last?: SentRequest,
): SentRequest | undefined {
  const fingerprint = requestFingerprint(wish);
  if (last?.fingerprint === fingerprint) return last;
  const request = { ...wish.content, idempotencyKey: crypto.randomUUID() };
  if (wish.reuseOnly) return { fingerprint, request: { ...request, reuseOnly: true } };
  return probeId ? { fingerprint, request: { ...request, probeId } } : undefined;
}
