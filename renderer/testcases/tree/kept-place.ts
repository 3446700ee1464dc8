import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { RowList } from '../../core/controls/rows/virtual-rows.tsx';
import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';

type Place = { collapsed: ReadonlySet<string>; scrollTop: number };
type Sections = readonly TestCaseSection[];

/** Held by the cached list of sections, so that nothing is kept beyond a session. */
const places = new WeakMap<Sections, Map<string, Place>>();

/** How a tree was left when it was last shown, so that it can open the same way. */
export const findKeptPlace = (sections: Sections, tree: string) => places.get(sections)?.get(tree);

/** Remembers on leaving a tree what was collapsed and how far it was scrolled. */
export function useKeptPlace(
  sections: Sections,
  tree: string,
  list: RefObject<RowList | null>,
  collapsed: ReadonlySet<string>,
): void {
  const latest = useRef({ sections, collapsed });
  useLayoutEffect(() => {
    latest.current = { sections, collapsed };
  });
  useLayoutEffect(
    () => () => {
      const { sections, collapsed } = latest.current;
      const trees = places.get(sections) ?? new Map<string, Place>();
      places.set(sections, trees.set(tree, { collapsed, scrollTop: list.current?.area()?.scrollTop ?? 0 }));
    },
    [tree, list],
  );
}
