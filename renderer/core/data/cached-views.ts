import type { Query, QueryClient, QueryKey } from '@tanstack/react-query';

/** Has every view under these keys read again: those on screen now, the others when they are shown. */
export async function invalidate(client: QueryClient, ...keys: QueryKey[]): Promise<void> {
  await Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })));
}

/**
 * Ends the reads under these keys, whose answers would be older than the change that is about to be shown. What they
 * should have brought counts as outdated until `readOutdated` is called after the write.
 */
export async function cancelReads(client: QueryClient, ...keys: QueryKey[]): Promise<void> {
  const reads = keys.flatMap((queryKey) =>
    client.getQueryCache().findAll({ queryKey, predicate: ({ state }) => state.fetchStatus !== 'idle' }),
  );
  await Promise.all(keys.map((queryKey) => client.cancelQueries({ queryKey })));
  for (const query of reads) query.invalidate();
}

/** Reads what is on screen under these keys and counts as outdated. Reads that are under way go on. */
export async function readOutdated(client: QueryClient, ...keys: QueryKey[]): Promise<void> {
  const isOutdated = ({ state }: Query) => state.isInvalidated;
  await Promise.all(
    keys.map((queryKey) =>
      client.refetchQueries({ queryKey, type: 'active', predicate: isOutdated }, { cancelRefetch: false }),
    ),
  );
}

/**
 * Changes what a cached view shows; one that isn't cached stays that way. The view is as old as before, so that what
 * colleagues have changed is still read in time, and the newest version of a project is found.
 */
export function editView<Data>(client: QueryClient, queryKey: QueryKey, edit: (data: Data) => Data): void {
  const view = client.getQueryCache().find<Data>({ queryKey });
  if (view?.state.data === undefined) return;
  const { data, dataUpdatedAt, isInvalidated } = view.state;
  client.setQueryData<Data>(queryKey, edit(data), { updatedAt: dataUpdatedAt });
  if (isInvalidated) view.invalidate();
}

/** Changes every cached view whose key begins with this one. */
export function editViews<Data>(client: QueryClient, prefix: QueryKey, edit: (data: Data) => Data): void {
  for (const [queryKey] of client.getQueriesData({ queryKey: prefix })) editView(client, queryKey, edit);
}

/** The list with the record of this id changed; the very same list when it holds none. */
export function changeRecord<Item extends { id: string }>(
  records: Item[],
  id: string,
  change: (record: Item) => Item,
): Item[] {
  const index = records.findIndex((record) => record.id === id);
  const record = records[index];
  return record ? records.with(index, change(record)) : records;
}

/**
 * The other changes of this kind that aren't stored yet. They have to be shown again once an answer has replaced what
 * a view shows.
 */
export function otherPending<Variables>(
  client: QueryClient,
  mutationKey: QueryKey,
  own?: Variables,
): Variables[] {
  const pending = client.getMutationCache().findAll({ mutationKey, status: 'pending' });
  return pending.map(({ state }) => state.variables as Variables).filter((variables) => variables !== own);
}
