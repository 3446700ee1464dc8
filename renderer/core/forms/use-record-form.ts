import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FieldValues, Path, PathValue, UseFormReturn } from 'react-hook-form';
import { isSameValue } from '../data/writes/same-value.ts';

/** A field that somebody else has changed while the user was changing it. */
export type FieldConflict<Values> = {
  field: Path<Values>;
  mine: unknown;
  theirs: unknown;
  keepMine: () => void;
  takeTheirs: () => void;
};

/** A save of the changed fields; answers the record's values as they are stored now. */
type Send<Values, Output> = (change: Partial<Output>, seen: Values) => Promise<Values>;

/**
 * Keeps a form over a record that others change as well. Untouched fields follow the record, changed ones stay as
 * typed, and what both have changed is for the user to decide. The form's default values are what the user saw.
 */
export function useRecordForm<Values extends FieldValues, Output extends FieldValues>(
  { getValues, setValue, resetDefaultValues, formState }: UseFormReturn<Values, unknown, Output>,
  /** The record's values as they are known now. */
  stored: Values,
) {
  const { dirtyFields, defaultValues } = formState;
  const seen = defaultValues as Values;
  const known = useRef(stored);
  const [isSaving, setIsSaving] = useState(false);
  const [theirs, setTheirs] = useState<Partial<Values>>({});
  const conflicts = useRef<HTMLDivElement>(null);

  const typed = (field: keyof Values) => getValues(field as Path<Values>);
  const set = (field: keyof Values, value: unknown) => {
    const path = field as Path<Values>;
    // Writing the same text again would move the cursor and end what an input method composes.
    if (!isSameValue(typed(field), value)) setValue(path, value as PathValue<Values, Path<Values>>);
  };
  const fieldsOf = (values: Values) => Object.keys(values) as (keyof Values)[];

  const follow = useEffectEvent(() => {
    const next = { ...seen };
    const changed: Partial<Values> = {};
    for (const field of fieldsOf(stored)) {
      const now = stored[field];
      if (isSameValue(now, known.current[field]) || isSameValue(now, seen[field])) continue;
      const isUntouched = isSameValue(typed(field), seen[field]);
      if (isUntouched) set(field, now);
      if (isUntouched || isSameValue(typed(field), now)) next[field] = now;
      else changed[field] = now;
    }
    known.current = stored;
    if (!isSameValue(next, seen)) resetDefaultValues(next);
    if (Object.keys(changed).length > 0) setTheirs((earlier) => ({ ...earlier, ...changed }));
  });
  // A save shows its values at once, and takes them back when the service refuses.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another record has something to follow.
  useEffect(() => (isSaving ? undefined : follow()), [stored, isSaving]);

  const settle = (field: keyof Values, value: Values[keyof Values]) => {
    resetDefaultValues({ ...seen, [field]: value });
    setTheirs(({ [field]: _settled, ...others }) => others as Partial<Values>);
  };
  const open = fieldsOf(theirs as Values).filter((field) => !isSameValue(typed(field), theirs[field]));

  return {
    isSaving,
    /** To be shown by `FieldConflicts`, which stands where the user looks when nothing was saved. */
    conflictPanel: conflicts,
    conflicts: open.map((field): FieldConflict<Values> => {
      const value = theirs[field] as Values[keyof Values];
      return {
        field: field as Path<Values>,
        mine: typed(field),
        theirs: value,
        keepMine: () => settle(field, value),
        takeTheirs: () => {
          set(field, value);
          settle(field, value);
        },
      };
    }),
    /**
     * Sends the changed fields. What is typed meanwhile stays, and counts as changed afterwards. Answers whether
     * everything is stored.
     */
    async save(output: Output, send: Send<Values, Output>): Promise<boolean> {
      if (open.length > 0) {
        conflicts.current?.focus();
        return false;
      }
      const sent = structuredClone(getValues());
      const change = Object.fromEntries(
        Object.entries(output).filter(([field]) => dirtyFields[field as keyof typeof dirtyFields]),
      );
      setIsSaving(true);
      // The mutation shows a failure itself.
      const reply = await send(change as Partial<Output>, seen).catch(() => undefined);
      setIsSaving(false);
      if (!reply) return false;
      const isTypedOn = (field: keyof Values) => !isSameValue(typed(field), sent[field]);
      const isComplete = !fieldsOf(reply).some(isTypedOn);
      for (const field of fieldsOf(reply)) if (!isTypedOn(field)) set(field, reply[field]);
      resetDefaultValues({ ...seen, ...reply });
      return isComplete;
    },
  };
}
