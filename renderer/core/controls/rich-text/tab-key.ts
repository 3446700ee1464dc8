import type { Selection } from '@tiptap/pm/state';

/**
 * Whether the Tab key changes the list: only before the first letter of an item. Anywhere else it leads to the next
 * field, as who has written a list would go on writing in it.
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
