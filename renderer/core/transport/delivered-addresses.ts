/** How many addresses are asked for at a time; the page's other requests find room beside them. */
export const lookupsAtOnce = 4;

const lifetimeMs = 8 * 60_000;
/** More than a canvas has pictures, as it would otherwise ask for them again and again. */
const capacity = 5000;

const delivered = new Map<string, { url: string; expiresAt: number }>();

/** The address of a stored file, unless it may have expired. */
export function findDeliveredAddress(reference: string): string | undefined {
  const entry = delivered.get(reference);
  if (entry && entry.expiresAt > Date.now()) return entry.url;
  delivered.delete(reference);
  return undefined;
}

export function keepDeliveredAddress(reference: string, url: string): void {
  if (delivered.size >= capacity) delivered.clear();
  delivered.set(reference, { url, expiresAt: Date.now() + lifetimeMs });
}
