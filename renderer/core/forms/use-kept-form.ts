import { useEffect } from 'react';
import type { FieldValues, UseFormReturn } from 'react-hook-form';
import { useKeptWork } from '../session/kept-work.ts';

/**
 * Gives a form back what was typed into it when the session ended. Its defaults stay, so that it still counts as
 * changed.
 */
export function useKeptForm<Values extends FieldValues, Output>(
  name: string,
  { formState: { isDirty }, getValues, reset }: UseFormReturn<Values, unknown, Output>,
): void {
  const kept = useKeptWork(name, () => (isDirty ? structuredClone(getValues()) : undefined));
  useEffect(() => {
    if (kept) reset(kept, { keepDefaultValues: true });
  }, [kept, reset]);
}
