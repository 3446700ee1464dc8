import type { QueryClient, QueryKey } from '@tanstack/react-query';

/** Has every view under these keys read again: those on screen now, the others when they are shown. */
export async function invalidate(client: QueryClient, ...keys: QueryKey[]): Promise<void> {
  await Promise.all(keys.map((queryKey) => client.invalidateQueries({ queryKey })));
}

/** Ends the reads under these keys, whose answers would be older than the change that is about to be shown. */
export async function cancelReads(client: QueryClient, ...keys: QueryKey[]): Promise<void> {
  await Promise.all(keys.map((queryKey) => client.cancelQueries({ queryKey })));
}

/**
 * Changes what a cached view shows; one that isn't cached stays that way. The view keeps the time of its last
 * reading, by which the newest version of a project is found.
 */
export function editView<Data>(client: QueryClient, queryKey: QueryKey, edit: (data: Data) => Data): void {
  const view = client.getQueryState<Data>(queryKey);
  if (view?.data === undefined) return;
  client.setQueryData<Data>(queryKey, edit(view.data), { updatedAt: view.dataUpdatedAt });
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
