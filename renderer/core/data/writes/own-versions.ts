import type { QueryClient } from '@tanstack/react-query';

/** A record's way from one version to the next by a write of this page. */
type Step = { from: string | undefined; to: string; fields: string[]; at: number };

const steps = new WeakMap<QueryClient, Map<string, Step[]>>();
let moment = 0;

/** Now, as a place among the own writes. */
export const presentMoment = () => moment;

const stepsOf = (client: QueryClient, recordId: string): Step[] => steps.get(client)?.get(recordId) ?? [];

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

type Asked<Version> = { seen: Version | undefined; fields: string[]; askedAt: number };

/**
 * The version that own writes have left of the one the user saw. Those that a write has waited for count, and of the
 * others those that have changed other fields: what the user didn't see must not be overwritten, their own text neither.
 */
export function versionLeft<Version extends string>(
  client: QueryClient,
  recordId: string,
  { seen, fields, askedAt }: Asked<Version>,
): Version | undefined {
  return stepsOf(client, recordId).reduce<string | undefined>((version, step) => {
    const hasWaited = step.at > askedAt;
    const isOther = !step.fields.some((field) => fields.includes(field));
    const follows = step.from === undefined ? hasWaited : step.from === version && (hasWaited || isOther);
    return follows ? step.to : version;
  }, seen) as Version | undefined;
}

/** Whether the record is as a write of this page has left it. */
export function isOwnVersion(client: QueryClient, record: { id: string; updatedAt: string }): boolean {
  return stepsOf(client, record.id).some(({ to }) => to === record.updatedAt);
}
