import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import {
  type ComponentPropsWithoutRef,
  type ReactNode,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { rowNumber } from './row-number.ts';
import { useRowOptions } from './use-row-options.ts';

type Props<Row> = {
  rows: readonly Row[];
  /** The height of a row with its distance to the next one. */
  estimateHeight: (row: Row) => number;
  /** A row that is drawn wherever it is, as it is about to get the focus. */
  awaitedKey?: string;
  renderRow: (row: Row, index: number) => ReactNode;
} & ComponentPropsWithoutRef<'div'>;

/** A long list within a page that scrolls as a whole: it draws only the rows in sight, whatever their number. */
export function RowsInSight<Row extends { key: string }>({
  rows,
  estimateHeight,
  awaitedKey,
  renderRow,
  role = 'list',
  ...listProps
}: Props<Row>) {
  const list = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ area: HTMLElement; top: number }>();
  /** The row that the user was at last, or in whose menu they are: it stays while it is scrolled away. */
  const [current, setCurrent] = useState<string>();
  const placeOf = (wanted?: string) =>
    wanted === undefined ? -1 : rows.findIndex(({ key }) => key === wanted);
  const pinned = placeOf(current);
  const awaited = placeOf(awaitedKey);

  // What stands above the list may change its height at any time.
  useLayoutEffect(() => {
    const area = scrollingAround(list.current);
    const measure = () => {
      if (!list.current) return;
      const top =
        list.current.getBoundingClientRect().top - area.getBoundingClientRect().top + area.scrollTop;
      setPlace((known) => (known?.area === area && Math.abs(known.top - top) < 1 ? known : { area, top }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    for (const part of [area, ...area.children]) observer.observe(part);
    return () => observer.disconnect();
  }, []);

  const virtualizer = useVirtualizer({
    ...useRowOptions(rows, estimateHeight),
    getScrollElement: () => place?.area ?? null,
    rangeExtractor: useCallback(
      (range: Range) => {
        const wanted = new Set(defaultRangeExtractor(range));
        // With its neighbours, to which Tab leads.
        if (pinned >= 0)
          for (const index of [pinned - 1, pinned, pinned + 1])
            if (index >= 0 && index < range.count) wanted.add(index);
        if (awaited >= 0) wanted.add(awaited);
        return [...wanted].sort((a, b) => a - b);
      },
      [pinned, awaited],
    ),
    scrollMargin: place?.top ?? 0,
    overscan: 4,
  });

  const noteFocus = (key: string) => ({ onFocus: () => setCurrent(key) });

  return (
    <div
      {...listProps}
      ref={list}
      role={role}
      style={{ ...listProps.style, position: 'relative', height: virtualizer.getTotalSize() }}
    >
      {virtualizer.getVirtualItems().map(({ index, key, start }) => {
        const row = rows[index];
        return (
          row && (
            <div
              key={key}
              {...rowNumber(role, index, rows.length)}
              {...noteFocus(row.key)}
              data-index={index}
              ref={virtualizer.measureElement}
              style={{ position: 'absolute', top: start - virtualizer.options.scrollMargin, insetInline: 0 }}
            >
              {renderRow(row, index)}
            </div>
          )
        );
      })}
    </div>
  );
}

function scrollingAround(element: HTMLElement | null): HTMLElement {
  for (let around = element?.parentElement; around; around = around.parentElement)
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around;
  return document.documentElement;
}
