import type { QueryClient } from '@tanstack/react-query';
import type { UpdatedAt } from '../version-tokens.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from './own-versions.ts';
import { type Touched, takeTurn } from './turns.ts';

type RecordWrite<Version> = Touched & {
  recordId: string;
  /** The version that the user saw. */
  seen: Version | undefined;
  /** Names of what the write changes. */
  fields: string[];
};

/**
 * Writes a record after earlier writes of it by this page, and sends the version that these have led to. With the one
 * that the user saw, the service would take the user's own quick changes for somebody else's.
 */
export function writeRecord<Version extends string, Stored>(
  client: QueryClient,
  { seen, fields, ...touched }: RecordWrite<Version>,
  send: (version: Version | undefined) => Promise<Stored>,
  versionOf: (stored: Stored) => Version | undefined,
): Promise<Stored> {
  const { recordId } = touched;
  const askedAt = ownWriteCount();
  return takeTurn(client, touched, async () => {
    const from = versionAfterOwnWrites(client, recordId, { seen, fields, askedAt });
    const stored = await send(from);
    const left = versionOf(stored);
    if (left) noteOwnVersion(client, recordId, left, { from, fields });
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

/**
 * Reads a record's new version after a write whose answer doesn't hold it. `known` are the records as they were
 * before.
 */
export async function readNewVersion(
  client: QueryClient,
  known: Versioned[] | undefined,
  id: string,
  read: () => Promise<{ data: Versioned }>,
): Promise<void> {
  try {
    const { updatedAt } = (await read()).data;
    const seen = known?.find((record) => record.id === id)?.updatedAt;
    const from = versionAfterOwnWrites(client, id, { seen, fields: [], askedAt: ownWriteCount() });
    noteOwnVersion(client, id, updatedAt, { from });
  } catch {
    // The write itself is stored. At worst the next one is refused and everything read again.
  }
}
