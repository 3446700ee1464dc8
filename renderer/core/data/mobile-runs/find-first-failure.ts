const failingVerdicts: ReadonlySet<unknown> = new Set(['FAILED', 'BLOCKED', 'ERROR']);

/** The event with which an attempt began to fail; later ones may only have failed because of it. */
export function findFirstFailure<Event extends { verdict?: unknown; sequence: number }>(
  events: readonly Event[],
): Event | undefined {
  const failures = events.filter(({ verdict }) => failingVerdicts.has(verdict));
  return failures.sort((one, other) => one.sequence - other.sequence)[0];
}
