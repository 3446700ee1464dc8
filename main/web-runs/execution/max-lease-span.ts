/** No grant of the service lets a run go on for longer without a new one. */
export const MAX_LEASE_SPAN_MS = 15_000;
