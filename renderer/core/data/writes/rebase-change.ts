import { isSameValue } from './same-value.ts';

/**
 * Brings two changes of one value together; undefined when they can't be, until the user prefers a side where they
 * contradict each other.
 */
type Merge<Value> = (
  change: { seen: Value; mine: Value; theirs: Value },
  preferred?: 'mine' | 'theirs',
) => Value | undefined;

export type Merges<Fields> = { readonly [Field in keyof Fields]?: Merge<Fields[Field]> };

type Change<Fields> = {
  /** The changed fields as the user saw them. */
  seen: Partial<Fields>;
  mine: Partial<Fields>;
  /** The record as it is stored now. */
  stored: Partial<Fields>;
  merges?: Merges<Fields>;
};

/** Parts a change into what is still to be stored, and what somebody else has changed in another way. */
export function rebaseChange<Fields extends object>({ seen, mine, stored, merges }: Change<Fields>) {
  const left: Partial<Fields> = {};
  const theirs: Partial<Fields> = {};
  for (const field of Object.keys(mine) as (keyof Fields)[]) {
    const values = { seen: seen[field], mine: mine[field], theirs: stored[field] } as {
      [Role in 'seen' | 'mine' | 'theirs']: Fields[keyof Fields];
    };
    if (isSameValue(values.mine, values.theirs)) continue;
    const isUntouched = isSameValue(values.seen, values.theirs);
    const merged = isUntouched ? values.mine : merges?.[field]?.(values);
    if (merged === undefined) theirs[field] = values.theirs;
    else left[field] = merged;
  }
  return { left, theirs };
}

/** A list that is sent whole, of which each side has added and removed entries. */
export function mergeEntries<Entry extends string>({
  seen,
  mine,
  theirs,
}: Record<'seen' | 'mine' | 'theirs', Entry[]>) {
  const kept = theirs.filter((entry) => mine.includes(entry) || !seen.includes(entry));
  return [...kept, ...mine.filter((entry) => !seen.includes(entry) && !kept.includes(entry))];
}
