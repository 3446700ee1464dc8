import type { QueryClient } from '@tanstack/react-query';
import type { UpdatedAt } from '../version-tokens.ts';
import { type Touched, takeTurn } from './turns.ts';

/** A record's way from one version to the next by a write of this page. */
type Step = { from: string | undefined; to: string; fields: string[]; at: number };

type RecordWrite<Version> = Touched & {
  recordId: string;
  /** The version that the user saw. */
  seen: Version | undefined;
  /** Names of what the write changes. */
  fields: string[];
};

const steps = new WeakMap<QueryClient, Map<string, Step[]>>();
let moment = 0;

function stepsOf(client: QueryClient, recordId: string): Step[] {
  const records = steps.get(client) ?? new Map<string, Step[]>();
  steps.set(client, records);
  const known = records.get(recordId) ?? [];
  records.set(recordId, known);
  return known;
}

/** Remembers which version a write of this page has left. */
export function noteOwnVersion(
  client: QueryClient,
  recordId: string,
  to: string,
  { from, fields = [] }: { from?: string; fields?: string[] } = {},
): void {
  moment += 1;
  stepsOf(client, recordId).push({ from, to, fields, at: moment });
}

/** Whether the record is as a write of this page has left it. */
export function isOwnVersion(client: QueryClient, record: { id: string; updatedAt: string }): boolean {
  return stepsOf(client, record.id).some(({ to }) => to === record.updatedAt);
}

/**
 * Writes a record after the own writes of it that were asked for before, and names the version that these have left:
 * the service would take the user's own changes for somebody else's. One that the user asked for later names what they
 * saw, unless only other fields have changed since.
 */
export function writeRecord<Version extends string, Stored>(
  client: QueryClient,
  { seen, fields, ...touched }: RecordWrite<Version>,
  send: (version: Version | undefined) => Promise<Stored>,
  versionOf: (stored: Stored) => Version,
): Promise<Stored> {
  const askedAt = moment;
  return takeTurn(client, touched, async () => {
    let version = seen;
    for (const { from, to, fields: changed, at } of stepsOf(client, touched.recordId)) {
      const hasWaited = at > askedAt;
      const isOther = from !== undefined && !changed.some((field) => fields.includes(field));
      if ((from === version || (hasWaited && !from)) && (hasWaited || isOther)) version = to as Version;
    }
    const stored = await send(version);
    noteOwnVersion(client, touched.recordId, versionOf(stored), { from: version, fields });
    return stored;
  });
}

/** `writeRecord` for the records that have an `updatedAt`, which are most. */
export function updateRecord<
  Payload extends { expectedUpdatedAt?: UpdatedAt },
  Stored extends { updatedAt: UpdatedAt },
>(
  client: QueryClient,
  touched: Touched & { recordId: string },
  payload: Payload,
  send: (payload: Payload) => Promise<Stored>,
): Promise<Stored> {
  const { expectedUpdatedAt: seen, ...changes } = payload;
  return writeRecord(
    client,
    { ...touched, seen, fields: Object.keys(changes) },
    (expectedUpdatedAt) => send({ ...payload, ...(expectedUpdatedAt && { expectedUpdatedAt }) }),
    ({ updatedAt }) => updatedAt,
  );
}

type Versioned = { id: string; updatedAt: UpdatedAt };

/** New records are stored in the order in which they were asked for. */
export function createRecord<Stored extends Versioned>(
  client: QueryClient,
  group: string,
  create: () => Promise<Stored>,
): Promise<Stored> {
  return takeTurn(client, { group, recordId: 'new' }, async () => {
    const stored = await create();
    noteOwnVersion(client, stored.id, stored.updatedAt);
    return stored;
  });
}

/** Reads which version a write has left whose answer doesn't say so. `known` are the records as they were before. */
export async function learnVersion(
  client: QueryClient,
  known: Versioned[] | undefined,
  id: string,
  read: () => Promise<{ data: Versioned }>,
): Promise<void> {
  try {
    const { updatedAt } = (await read()).data;
    const from = known?.find((record) => record.id === id)?.updatedAt;
    noteOwnVersion(client, id, updatedAt, { from });
  } catch {
    // The write itself is stored. At worst the next one is refused and everything read again.
  }
}
