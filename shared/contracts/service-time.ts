/** A reply names its moment to the second, and took some time to arrive. */
const toleranceMs = 2000;

/** How far `serviceNow` may be behind the service's clock, for checks of how long something still lasts. */
export const mostBehindMs = toleranceMs + 1000;

let aheadMs = 0;

/** Learns the service's time from the `Date` header of a reply that has just come. */
export function hearServiceTime(date: string | null | undefined): void {
  const heard = Date.parse(date ?? '');
  if (Number.isNaN(heard)) return;
  const difference = heard + 500 - Date.now();
  aheadMs = Math.abs(difference) > toleranceMs ? difference : 0;
}

/** A moment of this computer as the service's clock showed it, for requests that name one. */
export const inServiceTime = (localMs: number): number => localMs + aheadMs;

/**
 * The present moment by the service's clock, in milliseconds since the epoch. Every moment that the service names is
 * compared with this one, as this computer's clock may be wrong.
 */
export const serviceNow = (): number => inServiceTime(Date.now());
