import type { ComponentProps } from 'react';

const partOf = (role: 'row' | 'cell' | 'columnheader') => (props: ComponentProps<'div'>) => (
  <div {...props} role={role} />
);

/** For a table whose rows stand in places of their own, which those of a table element can't. */
export const Row = partOf('row');
export const Cell = partOf('cell');
export const HeadCell = partOf('columnheader');
