import { defaultOptionsFilter } from '@mantine/core';
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

type Option = { value: string; label: string };

const drawnAtFirst = 50;
/** None is lower. */
const optionHeight = 36;

/** For a select with hundreds of options: it draws the first ones, and the others on the way to them. */
export function useFirstOptions(options: Option[], chosenId: string | null | undefined) {
  const place = options.findIndex(({ value }) => value === chosenId);
  const chosen = options[place];
  const [search, setSearch] = useState(chosen?.label ?? '');
  const [limit, setLimit] = useState(drawnAtFirst);
  const viewport = useRef<HTMLDivElement>(null);
  const isSearching = search !== (chosen?.label ?? '');

  // The list opens at the chosen one, so that one far down comes first.
  const data = useMemo(
    () =>
      chosen && place >= drawnAtFirst && !isSearching ? [chosen, ...options.toSpliced(place, 1)] : options,
    [options, chosen, place, isSearching],
  );
  const count = useMemo(
    () => (isSearching ? defaultOptionsFilter({ options, search, limit: Infinity }).length : options.length),
    [options, search, isSearching],
  );

  return {
    data,
    limit,
    attributes: { option: { 'aria-setsize': count } },
    scrollAreaProps: {
      styles: { content: { minWidth: 0 } },
      viewportRef: viewport,
      onScrollPositionChange: ({ y }: { y: number }) => {
        const parts = 1 + Math.ceil(y / optionHeight / drawnAtFirst);
        setLimit((known) => Math.max(known, parts * drawnAtFirst));
      },
    },
    onSearchChange: (text: string) => {
      setSearch(text);
      setLimit(drawnAtFirst);
      if (viewport.current) viewport.current.scrollTop = 0;
    },
    onKeyDown: ({ key, currentTarget }: KeyboardEvent) => {
      if (key !== 'ArrowUp' || currentTarget.ariaExpanded !== 'true') return;
      const active = document.getElementById(currentTarget.getAttribute('aria-activedescendant') ?? '');
      // From the first option this key leads to the last one.
      if (!active?.previousElementSibling) flushSync(() => setLimit(Infinity));
    },
  };
}
