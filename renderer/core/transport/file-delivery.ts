import { isDeliveryAddress } from '../../../shared/contracts/delivery-address.ts';
import { desktopApiClient } from './desktop-api-client.ts';
import type { ApiEnvelope } from './require-data.ts';
import { createSlotGate } from './slot-gate.ts';

const lifetimeMs = 8 * 60_000;
/** More than a canvas has pictures, as it would otherwise ask for them again and again. */
const capacity = 5000;

const delivered = new Map<string, { url: string; expiresAt: number }>();
const acquireLookupSlot = createSlotGate(2);

/** Turns the service's reference of a stored file into an address that a page can load for some minutes. */
export async function resolveFileDeliveryUrl(
  reference: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  const known = findDelivered(reference);
  if (known) return known;
  const releaseSlot = await acquireLookupSlot();
  try {
    if (signal.aborted) return undefined;
    return findDelivered(reference) ?? (await lookUp(reference, signal));
  } finally {
    releaseSlot();
  }
}

function findDelivered(reference: string): string | undefined {
  const entry = delivered.get(reference);
  if (entry && entry.expiresAt > Date.now()) return entry.url;
  delivered.delete(reference);
  return undefined;
}

async function lookUp(reference: string, signal: AbortSignal): Promise<string> {
  const query = new URL(reference, 'https://reference.invalid').searchParams;
  const params = {
    key: query.get('key'),
    delivery: 'url',
    variant: query.get('variant') === 'thumb' ? 'thumb' : undefined,
  };
  const reply = await desktopApiClient.get<ApiEnvelope<{ url: string }>>('/file', { params, signal });
  const url = new URL(reply.data.data.url);
  if (!isDeliveryAddress(url.href)) throw new Error('Invalid image delivery URL');

  if (delivered.size >= capacity) delivered.clear();
  delivered.set(reference, { url: url.href, expiresAt: Date.now() + lifetimeMs });
  return url.href;
}
