/*
 * Lays the designs out as pressable cards, cut into rows of six that a row list draws through
 * renderRow. The choice isn't kept here: the caller's ids come in, a press only reports the design
 * through onToggle, and a card shows its mark once the caller hands down new ids.
 */
import { IconCheck } from '@tabler/icons-react';
import { useMemo } from 'react';
import { RowsInSight } from '../../core/controls/rows/rows-in-sight.tsx';
import type { Design } from '../../core/data/designs/design-records.ts';
import { DesignThumbnail } from './design-thumbnail.tsx';

type Props = {
  designs: readonly Design[];
  selectedIds: readonly string[];
  onToggle: (design: Design) => void;
};

const block = 'vostrel-testcase-design-picker';
/** So many fill their lines to the end, whether the window has room for one, two or three beside each other. */
const cardsInRow = 6;
/**
 * Stands outside the component, so that each render passes the same function.
 */
const estimateHeight = () => 420;

export function DesignCards({ designs, selectedIds, onToggle }: Props) {
  // A set, since each card asks twice whether it is selected.
  const selected = new Set(selectedIds);
  // Depends on the designs alone, so a choice leaves the rows as they are.
  const rows = useMemo(() => {
    // 14 designs give ceil(14 / 6) = 3 rows that start at 0, 6 and 12, the last with two cards.
    // Without designs there are no rows.
    const starts = Array.from(
      { length: Math.ceil(designs.length / cardsInRow) },
      (_, row) => row * cardsInRow,
    );
    // The key is the start index, so a row is known by its place and not by the designs in it.
    return starts.map((start) => ({ key: `${start}`, designs: designs.slice(start, start + cardsInRow) }));
  }, [designs]);
  return (
    <RowsInSight
      role="presentation"
      className={`${block}__rows`}
      rows={rows}
      estimateHeight={estimateHeight}
      renderRow={(row) => (
        <div className={`${block}__cards`}>
          {row.designs.map((design) => (
            <button
              key={design.id}
              type="button"
              className={`${block}__card`}
              aria-pressed={selected.has(design.id)}
              onClick={() => onToggle(design)}
            >
              <DesignThumbnail imageUrl={design.imageUrl} />
              <span className={`${block}__box`}>
                {selected.has(design.id) && <IconCheck size={14} stroke={3} aria-hidden />}
              </span>
              <span className={`${block}__caption`} title={design.title}>
                {design.title}
              </span>
            </button>
          ))}
        </div>
      )}
    />
  );
}
