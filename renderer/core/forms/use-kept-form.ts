import { useEffect } from 'react';
import type { FieldValues, UseFormReturn } from 'react-hook-form';
import { useKeptWork } from '../session/kept-work.ts';

/**
 * Gives a form back what was typed into it when the session ended, and what the user saw then: what others have stored
 * since must not pass for the user's change.
 */
export function useKeptForm<Values extends FieldValues, Output>(
  name: string,
  { formState, getValues, reset, resetDefaultValues }: UseFormReturn<Values, unknown, Output>,
): void {
  const { isDirty, defaultValues } = formState;
  const kept = useKeptWork(name, () =>
    isDirty ? structuredClone({ typed: getValues(), seen: defaultValues as Values }) : undefined,
  );
  useEffect(() => {
    if (!kept) return;
    reset(kept.typed, { keepDefaultValues: true });
    resetDefaultValues(kept.seen);
  }, [kept, reset, resetDefaultValues]);
}
