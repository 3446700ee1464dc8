import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { RowList, RowPlace } from '../../core/controls/rows/virtual-rows.tsx';
import { useKeySet } from './use-key-set.ts';

type Kept = { collapsed: ReadonlySet<string>; rowPlace: RowPlace | undefined };

/** Held by the session's cache, so that nothing is kept beyond the session. */
const keptPlaces = new WeakMap<QueryClient, Map<string, Kept>>();

/** What is collapsed in a tree and where it is scrolled to at first: both as they were when it was left. */
export function useKeptPlace(name: string, list: RefObject<RowList | null>) {
  const client = useQueryClient();
  const [kept] = useState(() => keptPlaces.get(client)?.get(name));
  const collapsed = useKeySet(kept?.collapsed);
  const latest = useRef(collapsed.keys);
  useLayoutEffect(() => {
    latest.current = collapsed.keys;
  });
  useLayoutEffect(
    () => () => {
      const places = keptPlaces.get(client) ?? new Map<string, Kept>();
      keptPlaces.set(
        client,
        places.set(name, { collapsed: latest.current, rowPlace: list.current?.place() }),
      );
    },
    [client, name, list],
  );
  return { collapsed, initialPlace: kept?.rowPlace };
}
