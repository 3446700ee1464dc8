/** Tells a screen reader how many rows a list has, as most of them aren't in the page. Trees number their own rows. */
export const rowNumber = (role: string | undefined, index: number, count: number) =>
  role === 'list' ? { role: 'listitem', 'aria-posinset': index + 1, 'aria-setsize': count } : undefined;
