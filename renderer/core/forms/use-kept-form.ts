import { useEffect } from 'react';
import { type DefaultValues, type FieldValues, type Resolver, useForm } from 'react-hook-form';
import type { Merges } from '../data/writes/rebase-change.ts';
import { useKeptWork } from '../session/kept-work.ts';
import { useUnsavedWork } from './unsaved-work.tsx';
import { useFieldMessage } from './use-field-message.ts';
import { useRecordForm } from './use-record-form.ts';

type Options<Values extends FieldValues, Output> = {
  /** Under which typed text comes back after an expired session; null for secrets, which are kept nowhere. */
  name: string | null;
  resolver?: Resolver<Values, unknown, Output>;
  /** Whether something would be lost with the form; without it every change counts. */
  isUnsaved?: (values: Values) => boolean;
  /** How two changes of the same list come together. */
  merges?: Merges<Values>;
} & (
  | {
      /** The record as the page knows it now, which others may change while the user types. */
      stored: Values;
    }
  | {
      /** What the form begins with, if that belongs to no record. */
      initial: Values;
    }
);

/**
 * The one way to a form: whoever leaves it or quits is asked before typed text is lost, and an expired session keeps
 * it, together with what the user saw then: what others have stored since must not pass for the user's change.
 */
export function useKeptForm<Values extends FieldValues, Output extends FieldValues>(
  options: Options<Values, Output>,
) {
  const { name, resolver, merges } = options;
  const first = 'stored' in options ? options.stored : options.initial;
  const form = useForm<Values, unknown, Output>({
    defaultValues: first as DefaultValues<Values>,
    ...(resolver && { resolver }),
  });
  const { formState, getValues, reset, resetDefaultValues } = form;
  const { isDirty, defaultValues } = formState;
  const record = useRecordForm(form, 'stored' in options ? first : (defaultValues as Values), merges);
  const isUnsaved = isDirty && (options.isUnsaved?.(form.watch()) ?? true);
  useUnsavedWork(isUnsaved);

  const readTyped = () =>
    isDirty && name !== null
      ? structuredClone({ typed: getValues(), seen: defaultValues as Values })
      : undefined;
  const kept = useKeptWork(name ?? '', readTyped, isUnsaved);
  useEffect(() => {
    if (!kept) return;
    reset(kept.typed, { keepDefaultValues: true });
    resetDefaultValues(kept.seen);
  }, [kept, reset, resetDefaultValues]);

  return {
    form,
    record,
    isUnsaved,
    /** What is wrong with a field, in the user's language. */
    messageOf: useFieldMessage(),
  };
}
