import { hashKey } from '@tanstack/react-query';

/** Whether two values of a record's field are the same to a user: an absent text is an empty one. */
export const isSameValue = (one: unknown, other: unknown): boolean => keyOf(one) === keyOf(other);

const keyOf = (value: unknown) => hashKey([value === null || value === undefined ? '' : value]);
