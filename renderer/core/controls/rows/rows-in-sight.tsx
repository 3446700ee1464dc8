import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import {
  type ComponentPropsWithoutRef,
  type FocusEvent,
  type ReactNode,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';

type Props<Row> = {
  rows: readonly Row[];
  /** The height of a row with its distance to the next one. */
  estimateHeight: (row: Row) => number;
  renderRow: (row: Row, index: number) => ReactNode;
} & ComponentPropsWithoutRef<'div'>;

/** A long list within a page that scrolls as a whole: it draws only the rows in sight, whatever their number. */
export function RowsInSight<Row extends { key: string }>({
  rows,
  estimateHeight,
  renderRow,
  ...listProps
}: Props<Row>) {
  const list = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ area: HTMLElement; top: number }>();
  /** The row with the focus stays while it is scrolled away, or keys would go nowhere. */
  const [focused, setFocused] = useState<string>();
  const pinned = focused === undefined ? -1 : rows.findIndex(({ key }) => key === focused);

  // What stands above the list may change its height at any time.
  useLayoutEffect(() => {
    const area = scrollingAround(list.current);
    const measure = () => {
      if (!list.current || !area) return;
      const top =
        list.current.getBoundingClientRect().top - area.getBoundingClientRect().top + area.scrollTop;
      setPlace((known) => (known?.area === area && Math.abs(known.top - top) < 1 ? known : { area, top }));
    };
    measure();
    const observer = new ResizeObserver(measure);
    if (area) for (const part of [area, ...area.children]) observer.observe(part);
    return () => observer.disconnect();
  }, []);

  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => place?.area ?? null,
    getItemKey: useCallback((index: number) => rows[index]?.key ?? index, [rows]),
    estimateSize: useCallback(
      (index: number) => (rows[index] ? estimateHeight(rows[index]) : 0),
      [rows, estimateHeight],
    ),
    rangeExtractor: useCallback(
      (range: Range) => {
        const wanted = defaultRangeExtractor(range);
        return pinned < 0 || wanted.includes(pinned) ? wanted : [...wanted, pinned].sort((a, b) => a - b);
      },
      [pinned],
    ),
    scrollMargin: place?.top ?? 0,
    overscan: 8,
    initialRect: { width: 0, height: window.innerHeight },
  });

  const focusProps = {
    onFocus: ({ target }: FocusEvent) => setFocused(rows[rowIndexOf(target)]?.key),
    onBlur: () => setFocused(undefined),
  };

  return (
    <div
      {...listProps}
      ref={list}
      style={{ ...listProps.style, position: 'relative', height: virtualizer.getTotalSize() }}
      {...focusProps}
    >
      {virtualizer.getVirtualItems().map(({ index, key, start }) => {
        const row = rows[index];
        return (
          row && (
            <div
              key={key}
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

const rowIndexOf = (element: Element) =>
  Number(element.closest<HTMLElement>('[data-index]')?.dataset.index ?? -1);

function scrollingAround(element: HTMLElement | null): HTMLElement | null {
  for (let around = element?.parentElement; around; around = around.parentElement)
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around;
  return null;
}
