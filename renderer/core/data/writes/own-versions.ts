import type { QueryClient } from '@tanstack/react-query';

/** A write of this page that took a record from one version to the next. */
type Step = { from: string | undefined; to: string; fields: string[]; at: number };

const steps = new WeakMap<QueryClient, Map<string, Step[]>>();
let writeCount = 0;

/** How many writes of this page have been stored so far, to tell earlier ones from later ones. */
export const ownWriteCount = () => writeCount;

export function countOwnWrite(): number {
  writeCount += 1;
  return writeCount;
}

const stepsOf = (client: QueryClient, recordId: string): Step[] => steps.get(client)?.get(recordId) ?? [];

/** Remembers which version a write of this page has led to. */
export function noteOwnVersion(
  client: QueryClient,
  recordId: string,
  to: string,
  { from, fields = [] }: { from?: string; fields?: string[] } = {},
): void {
  const records = steps.get(client) ?? new Map<string, Step[]>();
  steps.set(client, records);
  records.set(recordId, [...stepsOf(client, recordId), { from, to, fields, at: countOwnWrite() }]);
}

type Asked<Version> = { seen: Version | undefined; fields: string[]; askedAt: number };

/**
 * Follows the version that the user saw through the writes of this page, up to the one to send. Writes stored after
 * this one was asked for always count. Earlier ones count only if they changed other fields, or the user would
 * overwrite text of their own without having seen it.
 */
export function versionAfterOwnWrites<Version extends string>(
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

/** Whether nothing but writes of this page has led from the version that the user saw, if any, to this one. */
export function isOwnSuccessor(
  client: QueryClient,
  { id, updatedAt }: { id: string; updatedAt: string },
  seen: string | undefined,
): boolean {
  const steps = stepsOf(client, id);
  return updatedAt === steps.reduce((version, { from, to }) => (from === version ? to : version), seen);
}
