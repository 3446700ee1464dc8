import type { Selection } from '@tiptap/pm/state';

/**
 * Whether the Tab key changes the level of a list item: only before the item's first letter. Anywhere else it leads
 * to the next field, so that a list can be left by keyboard.
 */
export function changesList({ empty, $from }: Selection): boolean {
  return (
    empty &&
    $from.parentOffset === 0 &&
    $from.depth > 1 &&
    $from.index(-1) === 0 &&
    $from.node(-1).type.name === 'listItem'
  );
}
