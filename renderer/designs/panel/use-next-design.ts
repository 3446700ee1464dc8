import type { FocusEvent, RefObject } from 'react';
import { useNextRow } from '../../core/controls/focus/use-next-row.ts';
import type { Design } from '../../core/data/designs/design-records.ts';

/** When the design that the user was at is deleted, another one gets the focus. Its result notes where they are. */
export function useNextDesign(
  canvas: RefObject<HTMLElement | null>,
  designs: readonly Design[],
  focusWhenEmpty: () => void,
) {
  const find = (id: string) => {
    const drawn = [...(canvas.current?.querySelectorAll<HTMLElement>('.react-flow__node') ?? [])];
    // Of a large canvas only the designs in sight are drawn.
    return drawn.find(({ dataset }) => dataset.id === id) ?? drawn[0];
  };
  const rowProps = useNextRow(
    designs.map(({ id }) => id),
    focusWhenEmpty,
    find,
  );
  return (event: FocusEvent<HTMLElement>) => {
    const id = event.target.closest<HTMLElement>('.react-flow__node')?.dataset.id;
    if (id) rowProps(id).onFocus(event);
  };
}
