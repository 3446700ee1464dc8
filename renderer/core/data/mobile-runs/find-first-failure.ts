const failingVerdicts: ReadonlySet<unknown> = new Set(['FAILED', 'BLOCKED', 'ERROR']);

/** The event with which an attempt began to fail; whatever came after it was only held up. */
export function findFirstFailure<Event extends { verdict?: unknown; sequence: number }>(
  events: readonly Event[],
): Event | undefined {
  const failures = events.filter(({ verdict }) => failingVerdicts.has(verdict));
  return failures.sort((one, other) => one.sequence - other.sequence)[0];
}
