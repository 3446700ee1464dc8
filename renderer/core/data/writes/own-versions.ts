import type { QueryClient } from '@tanstack/react-query';

/** A record's way from one version to the next by a write of this page. */
type Step = { from: string | undefined; to: string; fields: string[]; at: number };

const steps = new WeakMap<QueryClient, Map<string, Step[]>>();
let moment = 0;

/** Now, as a place among the own writes. */
export const presentMoment = () => moment;

export const stepsOf = (client: QueryClient, recordId: string): readonly Step[] =>
  steps.get(client)?.get(recordId) ?? [];

/** Remembers which version a write of this page has left. */
export function noteOwnVersion(
  client: QueryClient,
  recordId: string,
  to: string,
  { from, fields = [] }: { from?: string; fields?: string[] } = {},
): void {
  const records = steps.get(client) ?? new Map<string, Step[]>();
  steps.set(client, records);
  moment += 1;
  records.set(recordId, [...stepsOf(client, recordId), { from, to, fields, at: moment }]);
}

/** Whether the record is as a write of this page has left it. */
export function isOwnVersion(client: QueryClient, record: { id: string; updatedAt: string }): boolean {
  return stepsOf(client, record.id).some(({ to }) => to === record.updatedAt);
}
