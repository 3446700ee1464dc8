import { isDeliveryAddress } from '../../../shared/contracts/delivery-address.ts';
import { desktopApiClient } from './api-client.ts';
import { findDeliveredAddress, keepDeliveredAddress, lookupsAtOnce } from './delivered-addresses.ts';
import type { ApiEnvelope } from './require-data.ts';
import { createSlotGate } from './slot-gate.ts';

const acquireLookupSlot = createSlotGate(lookupsAtOnce);

/** Turns the service's reference of a stored file into an address that a page can load for some minutes. */
export async function resolveFileDeliveryUrl(
  reference: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  const known = findDeliveredAddress(reference);
  if (known) return known;
  const releaseSlot = await acquireLookupSlot();
  try {
    if (signal.aborted) return undefined;
    return findDeliveredAddress(reference) ?? (await lookUp(reference, signal));
  } finally {
    releaseSlot();
  }
}

async function lookUp(reference: string, signal: AbortSignal): Promise<string> {
  const asked = new URL(reference, 'https://reference.invalid').searchParams;
  const query = {
    key: asked.get('key'),
    delivery: 'url',
    variant: asked.get('variant') === 'thumb' ? 'thumb' : undefined,
  };
  const reply = await desktopApiClient({ method: 'GET', path: '/file', query, signal });
  const url = new URL((reply.data as ApiEnvelope<{ url: string }>).data.url);
  if (!isDeliveryAddress(url.href)) throw new Error('Invalid image delivery URL');
  keepDeliveredAddress(reference, url.href);
  return url.href;
}
