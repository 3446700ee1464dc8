/** Where the rows of a list lie, measured from the top of its content. */
export type RowLayout = {
  /** The row at this height; the nearest one beyond either end. */
  indexAt: (offset: number) => number;
  startOf: (index: number) => number;
  endOf: (index: number) => number;
};

export const middleOf = (layout: RowLayout, index: number) =>
  (layout.startOf(index) + layout.endOf(index)) / 2;
