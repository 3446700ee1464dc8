/*
 * Builds the options with which a virtualizer counts, identifies and estimates rows. Callers
 * should keep `rows` and `estimateHeight` stable, as the callbacks change with them.
 */
import { useCallback } from 'react';

/** What the virtualizer learns of its rows. */
export function useRowOptions<Row extends { key: string }>(
  rows: readonly Row[],
  estimateHeight: (row: Row) => number,
) {
  return {
    count: rows.length,
    getItemKey: useCallback((index: number) => rows[index]?.key ?? index, [rows]),
    estimateSize: useCallback(
      (index: number) => (rows[index] ? estimateHeight(rows[index]) : 0),
      [rows, estimateHeight],
    ),
    initialRect: { width: 0, height: window.innerHeight },
  };
}
