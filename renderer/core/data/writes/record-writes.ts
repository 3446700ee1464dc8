import type { QueryClient } from '@tanstack/react-query';
import type { UpdatedAt } from '../version-tokens.ts';
import { noteOwnVersion, presentMoment, stepsOf } from './own-versions.ts';
import { type Touched, takeTurn } from './turns.ts';

type RecordWrite<Version> = Touched & {
  recordId: string;
  /** The version that the user saw. */
  seen: Version | undefined;
  /** Names of what the write changes. */
  fields: string[];
};

/**
 * Writes a record after the own writes of it that were asked for before, and names the version that these have left:
 * the service would take the user's own changes for somebody else's. One that the user asked for later names what they
 * saw, unless only other fields have changed since.
 */
export function writeRecord<Version extends string, Stored>(
  client: QueryClient,
  { seen, fields, ...touched }: RecordWrite<Version>,
  send: (version: Version | undefined) => Promise<Stored>,
  versionOf: (stored: Stored) => Version | undefined,
): Promise<Stored> {
  const askedAt = presentMoment();
  return takeTurn(client, touched, async () => {
    let version = seen;
    for (const { from, to, fields: changed, at } of stepsOf(client, touched.recordId)) {
      const hasWaited = at > askedAt;
      const isOther = from !== undefined && !changed.some((field) => fields.includes(field));
      if ((from === version || (hasWaited && !from)) && (hasWaited || isOther)) version = to as Version;
    }
    const stored = await send(version);
    const left = versionOf(stored);
    if (left) noteOwnVersion(client, touched.recordId, left, { from: version, fields });
    return stored;
  });
}

/** `writeRecord` for the records that have an `updatedAt`, which are most. */
export function updateRecord<
  Payload extends { expectedUpdatedAt?: UpdatedAt },
  Stored extends { updatedAt: UpdatedAt } | undefined,
>(
  client: QueryClient,
  touched: Touched,
  recordId: string,
  payload: Payload,
  send: (payload: Payload) => Promise<Stored>,
): Promise<Stored> {
  const { expectedUpdatedAt: seen, ...changes } = payload;
  return writeRecord(
    client,
    { ...touched, recordId, seen, fields: Object.keys(changes) },
    (expectedUpdatedAt) => send({ ...payload, ...(expectedUpdatedAt && { expectedUpdatedAt }) }),
    (stored) => stored?.updatedAt,
  );
}

type Versioned = { id: string; updatedAt: UpdatedAt };

/** New records are stored in the order in which they were asked for. */
export function createRecord<Stored extends Versioned>(
  client: QueryClient,
  touched: Touched,
  create: () => Promise<Stored>,
): Promise<Stored> {
  return takeTurn(client, { ...touched, recordId: 'new' }, async () => {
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
