import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import {
  type ComponentPropsWithoutRef,
  type CSSProperties,
  type ReactNode,
  type Ref,
  useCallback,
  useImperativeHandle,
  useMemo,
  useReducer,
  useRef,
} from 'react';
import type { RowLayout } from './row-layout.ts';
import { rowNumber } from './row-number.ts';
import { useRowOptions } from './use-row-options.ts';

export type RowList = RowLayout & {
  /** The element that scrolls. */
  area: () => HTMLElement | null;
  indexOf: (key: string) => number;
  /** Scrolls no further than needed to show the row. */
  reveal: (key: string) => void;
  toTop: () => void;
  /** Scrolls so that the row stands this far below the top of the area. */
  hold: (key: string, distance: number) => void;
};

type Props<Row> = {
  rows: readonly Row[];
  estimateHeight: (row: Row) => number;
  /** Rows that stay while they are scrolled away, as they hold the focus, a form or what is dragged. */
  pinnedKeys: readonly (string | undefined)[];
  renderRow: (row: Row, index: number) => ReactNode;
  /** What moves rows from their places while one is dragged. */
  arrange?: (list: RowList) => (index: number) => CSSProperties | undefined;
  /** How far it is scrolled at first. */
  initialScrollTop?: number;
  /** Free height above the first row. */
  lead?: number;
  /** Shown below the last row. */
  children?: ReactNode;
  areaProps?: ComponentPropsWithoutRef<'div'>;
  listRef: Ref<RowList>;
} & ComponentPropsWithoutRef<'div'>;

/** A scrolled list that draws only the rows in sight, whatever their number. */
export function VirtualRows<Row extends { key: string }>({
  rows,
  estimateHeight,
  pinnedKeys,
  renderRow,
  arrange,
  initialScrollTop = 0,
  lead = 0,
  children,
  areaProps,
  listRef,
  ...listProps
}: Props<Row>) {
  const area = useRef<HTMLDivElement>(null);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const indexes = useMemo(() => new Map(rows.map((row, index) => [row.key, index])), [rows]);
  const pinned = pinnedKeys.flatMap((key) => (key === undefined ? [] : (indexes.get(key) ?? [])));
  const pinnedList = pinned.join();

  const virtualizer = useVirtualizer({
    ...useRowOptions(rows, estimateHeight),
    getScrollElement: () => area.current,
    rangeExtractor: useCallback(
      (range: Range) => {
        const wanted = new Set(defaultRangeExtractor(range));
        for (const index of pinnedList.split(',')) if (index) wanted.add(Number(index));
        return [...wanted].sort((a, b) => a - b);
      },
      [pinnedList],
    ),
    overscan: 8,
    initialOffset: initialScrollTop,
    paddingStart: lead,
    // Rows that come or go above the ones in sight leave those where they are.
    anchorTo: 'end',
    // The list must never count as scrolled to its end, or a form that opens there would push the rows up.
    scrollEndThreshold: -1,
  });

  const list = useMemo((): RowList => {
    const startOf = (index: number) => virtualizer.measurementsCache[index]?.start ?? 0;
    return {
      area: () => area.current,
      indexOf: (key) => indexes.get(key) ?? -1,
      indexAt: (offset) => virtualizer.getVirtualItemForOffset(offset)?.index ?? -1,
      startOf,
      endOf: (index) => virtualizer.measurementsCache[index]?.end ?? 0,
      reveal: (key) => {
        const index = indexes.get(key);
        if (index !== undefined) virtualizer.scrollToIndex(index);
      },
      toTop: () => {
        // Asked to scroll where it is already, the browser would lay out the page once more.
        if (virtualizer.scrollOffset) area.current?.scrollTo(0, 0);
      },
      hold: (key, distance) => {
        const index = indexes.get(key);
        if (index === undefined || !area.current) return;
        area.current.scrollTop = startOf(index) - distance;
        // Otherwise the virtualizer would learn the new position one frame late.
        virtualizer.scrollOffset = area.current.scrollTop;
        redraw();
      },
    };
  }, [virtualizer, indexes]);
  useImperativeHandle(listRef, () => list, [list]);
  const items = virtualizer.getVirtualItems();
  const styleOf = arrange?.(list);

  return (
    <div {...areaProps} ref={area}>
      <div {...listProps} style={{ position: 'relative', height: virtualizer.getTotalSize() }}>
        {items.map(({ index, key, start }) => {
          const row = rows[index];
          return (
            row && (
              <div
                key={key}
                {...rowNumber(listProps.role, index, rows.length)}
                data-index={index}
                ref={virtualizer.measureElement}
                style={{
                  position: 'absolute',
                  top: start,
                  insetInline: 0,
                  ...styleOf?.(index),
                }}
              >
                {renderRow(row, index)}
              </div>
            )
          );
        })}
      </div>
      {children}
    </div>
  );
}
