import { createHash } from 'node:crypto';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import type { OutboxIdentity } from './outbox-identity.ts';

/** Matches the names of outbox files alone, not those of the files that SQLite puts beside them. */
export const OUTBOX_FILE_NAME = /^[0-9a-f]{64}\.sqlite$/;

/** Every device has an outbox of its own for each account and agent. */
export function outboxFileName(
  { serverUrl, userId, agentId }: OutboxIdentity,
  platform: MobilePlatform,
  deviceId: string,
): string {
  const owner = JSON.stringify([serverUrl, userId, agentId, platform, deviceId]);
  return `${createHash('sha256').update(owner).digest('hex')}.sqlite`;
}
