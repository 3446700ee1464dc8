import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type FieldValues, type Path, type PathValue, type UseFormReturn, useWatch } from 'react-hook-form';
import type { Merges } from '../data/writes/rebase-change.ts';
import { isSameValue } from '../data/writes/same-value.ts';
import { ChangedMeanwhile, offerChoice } from '../errors/changed-meanwhile.ts';
import { isTyping } from '../errors/is-typing.ts';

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

type Refusal<Values> = { read: Values; theirs: Partial<Values> };

/** Other values may look different in a form, and wait until the record is read anew. */
const textsOf = (fields: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(fields)
      .filter(([, value]) => typeof value === 'string' || value === null)
      .map(([field, text]) => [field, text ?? '']),
  );

/** Many fields are stored without the spaces around their text. */
const bare = (value: unknown) => (typeof value === 'string' ? value.trim() : value);

/**
 * Keeps a form over a record that others change as well. Untouched fields follow the record, changed ones stay as
 * typed, and what both have changed is for the user to decide. The form's default values are what the user saw.
 */
export function useRecordForm<Values extends FieldValues, Output extends FieldValues>(
  { control, getValues, setValue, resetDefaultValues, formState }: UseFormReturn<Values, unknown, Output>,
  /** The record's values as the page knows them. */
  read: Values,
  /** How two changes of the same list come together. */
  merges?: Merges<Values>,
) {
  const seen = formState.defaultValues as Values;
  const [refusal, setRefusal] = useState<Refusal<Values>>();
  // A refusal tells what somebody else has stored, before the record is read anew or although that fails.
  const stored = refusal && isSameValue(read, refusal.read) ? { ...read, ...refusal.theirs } : read;
  /** The record from before the last save, which the page may go on showing for a moment. */
  const outdated = useRef<Values>(undefined);
  /** What was sent and not confirmed. It may be stored all the same, and is nobody else's change then. */
  const unconfirmed = useRef<Record<string, unknown>[]>([]);
  const [isSaving, setIsSaving] = useState(false);
  const conflictPanel = useRef<HTMLDivElement>(null);
  const [mustChoose, setMustChoose] = useState(false);

  const typed = (field: keyof Values) => getValues(field as Path<Values>);
  const set = (field: keyof Values, value: unknown) => {
    const path = field as Path<Values>;
    // Writing the same text again would move the cursor and end what an input method composes.
    if (!isSameValue(typed(field), value)) setValue(path, value as PathValue<Values, Path<Values>>);
  };
  const fieldsOf = (values: Values) => Object.keys(values) as (keyof Values)[];

  // A save shows its values at once, and takes them back when the service refuses.
  const news = fieldsOf(stored).filter(
    (field) =>
      !isSaving &&
      !isSameValue(stored[field], seen[field]) &&
      !(outdated.current && isSameValue(stored[field], outdated.current[field])),
  );
  const merge = <Field extends keyof Values>(field: Field, preferred?: 'mine' | 'theirs') => {
    const mine = typed(field) as Values[Field];
    return merges?.[field]?.({ seen: seen[field], mine, theirs: stored[field] }, preferred);
  };
  /** What a field takes on by itself; undefined when that is for the user to decide. */
  const settledValue = (field: keyof Values) => {
    const isUncontested = [seen, stored].some((values) => isSameValue(typed(field), values[field]));
    if (isUncontested) return stored[field];
    const isOwn = unconfirmed.current.some((sent) => isSameValue(bare(sent[String(field)]), stored[field]));
    return isOwn ? typed(field) : merge(field);
  };
  const open = news.filter((field) => settledValue(field) === undefined);
  // The choice shows what is typed, also while the user types on.
  useWatch({ control, disabled: open.length === 0 });

  const follow = useEffectEvent(() => {
    if (outdated.current && !isSameValue(stored, outdated.current)) outdated.current = undefined;
    const settled = news.filter((field) => !open.includes(field));
    if (settled.length === 0) return;
    for (const field of settled) set(field, settledValue(field));
    resetDefaultValues({ ...seen, ...Object.fromEntries(settled.map((field) => [field, stored[field]])) });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another record has something to follow.
  useEffect(() => follow(), [stored, seen, isSaving]);

  const isChoiceShown = mustChoose && open.length > 0;
  useEffect(() => {
    if (!isChoiceShown) return;
    setMustChoose(false);
    if (isTyping()) conflictPanel.current?.scrollIntoView({ block: 'nearest' });
    else conflictPanel.current?.focus();
  }, [isChoiceShown]);

  return {
    isSaving,
    /** To be shown by `FieldConflicts`, which stands where the user looks when nothing was saved. */
    conflictPanel,
    conflicts: open.map((field): FieldConflict<Values> => {
      const theirs = stored[field];
      const settle = () => resetDefaultValues({ ...seen, [field]: theirs });
      return {
        field: field as Path<Values>,
        mine: typed(field),
        theirs,
        keepMine: () => {
          set(field, merge(field, 'mine') ?? typed(field));
          settle();
        },
        takeTheirs: () => {
          set(field, merge(field, 'theirs') ?? theirs);
          settle();
        },
      };
    }),
    /**
     * Sends the changed fields. What is typed meanwhile stays, and counts as changed afterwards. Answers whether
     * everything is stored.
     */
    async save(output: Output, send: Send<Values, Output>): Promise<boolean> {
      setMustChoose(open.length > 0);
      if (open.length > 0) return false;
      const sent = structuredClone(getValues());
      const change = Object.fromEntries(
        Object.entries(output).filter(([field]) => !isSameValue(sent[field], seen[field])),
      );
      setIsSaving(true);
      const endChoice = offerChoice();
      // The mutation shows any other failure itself.
      const reply = await send(change as Partial<Output>, seen).catch((error: unknown) => {
        if (!(error instanceof ChangedMeanwhile)) return;
        setMustChoose(true);
        setRefusal({ read, theirs: textsOf(error.theirs) as Partial<Values> });
      });
      endChoice();
      setIsSaving(false);
      if (!reply) {
        unconfirmed.current.push(change);
        return false;
      }
      unconfirmed.current = [];
      const isTypedOn = (field: keyof Values) => !isSameValue(typed(field), sent[field]);
      const isComplete = !fieldsOf(reply).some(isTypedOn);
      for (const field of fieldsOf(reply)) if (!isTypedOn(field)) set(field, reply[field]);
      outdated.current = stored;
      resetDefaultValues({ ...seen, ...reply });
      return isComplete;
    },
  };
}
