import type { QueryClient } from '@tanstack/react-query';
import type { UpdatedAt } from '../version-tokens.ts';
import { noteOwnVersion, ownWriteCount, versionAfterOwnWrites } from './own-versions.ts';
import { type Touched, takeTurn } from './turns.ts';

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
