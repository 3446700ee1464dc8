import { defaultRangeExtractor, type Range, useVirtualizer, type VirtualItem } from '@tanstack/react-virtual';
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

/** Where a list is scrolled to. It is told by a row, as others may come and go above it before the list is back. */
export type RowPlace = {
  /** The first row in sight, and where it stood among the others. */
  key: string;
  index: number;
  /** How much of it is scrolled away. */
  hidden: number;
  /** The heights of the rows that have been drawn. */
  measured: VirtualItem[];
};

export type RowList = RowLayout & {
  /** The element that scrolls. */
  area: () => HTMLElement | null;
  /** Where it is scrolled to, unless that is the top. */
  place: () => RowPlace | undefined;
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
  /** Where it is scrolled to at first. */
  initialPlace?: RowPlace | undefined;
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
  initialPlace,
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
    initialMeasurementsCache: initialPlace?.measured ?? [],
    initialOffset: ({ measurementsCache }) => {
      if (!initialPlace) return 0;
      const index = indexes.get(initialPlace.key) ?? Math.min(initialPlace.index, rows.length - 1);
      return (measurementsCache[index]?.start ?? 0) + initialPlace.hidden;
    },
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
      place: () => {
        const top = area.current?.scrollTop;
        const first = top ? virtualizer.getVirtualItemForOffset(top) : undefined;
        if (!top || !first) return undefined;
        const { key, index, start } = first;
        return { key: String(key), index, hidden: top - start, measured: virtualizer.takeSnapshot() };
      },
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
