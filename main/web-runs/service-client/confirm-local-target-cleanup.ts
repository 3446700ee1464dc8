/*
 * Reports the cleanup of one local target with a single POST and returns only once the reply
 * confirms it. The id, the proof and the report are parsed before anything is sent, so malformed
 * input throws without a request. One time limit covers both the fetch and the reading of the
 * reply, and when it runs out the caller gets ACCESS_REVOKED from `unlessRevoked`.
 */
import { z } from 'zod';
import { Sha256Hex, Uuid } from '../../../shared/contracts/primitives.ts';
import { LocalTargetCleanup } from '../../../shared/contracts/web-runs/web-run-protocol.ts';
import { timeLimit } from '../../core/cancellation/cancellation.ts';
import { outsideFetch } from '../../core/http/outside-fetch.ts';
import { ownReply } from '../../core/http/own-reply.ts';
import { normalizeServerOrigin } from '../../core/session/server-origin.ts';
import { readNoStoreEnvelope } from './read-no-store-envelope.ts';
import { CALL_LIMIT_MS } from './service-call.ts';
import { unlessRevoked } from './unless-revoked.ts';

/**
 * Anything but exactly this object makes the parse throw, `false` or an extra key included.
 */
const Confirmation = z.strictObject({ cleanupConfirmed: z.literal(true) });

/** Tells the service that nothing of a run is left here. It takes no session, so it works after a logout too. */
export async function confirmLocalTargetCleanup(
  serverUrl: string,
  localTargetId: string,
  targetProof: string,
  report: LocalTargetCleanup,
): Promise<{ cleanupConfirmed: true }> {
  const origin = normalizeServerOrigin(serverUrl);
  const address = `${origin}/api/web-automation/local-targets/${Uuid.parse(localTargetId)}/cleanup`;
  const request = {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-vostrel-target-proof': Sha256Hex.parse(targetProof) },
    body: JSON.stringify(LocalTargetCleanup.parse(report)),
  };
  const signal = timeLimit(CALL_LIMIT_MS);
  const data = await unlessRevoked(signal, async () =>
    readNoStoreEnvelope(
      ownReply(await outsideFetch(address, { ...request, redirect: 'error', signal })),
      signal,
      200,
    ),
  );
  return Confirmation.parse(data);
}
