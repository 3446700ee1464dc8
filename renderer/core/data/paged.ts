/** One page of a list, counted from 1; `total` counts the whole list. */
export type Paged<Item> = {
  data: Item[];
  total: number;
  pagination: { page: number; totalPages: number; hasNext: boolean };
};
