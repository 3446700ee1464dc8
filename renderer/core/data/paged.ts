/** One page of a list, counted from 1. */
export type Paged<Item> = {
  data: Item[];
  /** How long the whole list is, where that is known. */
  total: number | undefined;
  pagination: { page: number; totalPages: number; hasNext: boolean };
};
