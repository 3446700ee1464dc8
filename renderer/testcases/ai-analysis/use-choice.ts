import { useCallback, useMemo } from 'react';
import { useController } from 'react-hook-form';
import { useFieldMessage } from '../../core/forms/use-field-message.ts';
import type { AnalysisForm } from './use-analysis.ts';

type Field = 'designIds' | 'ruleIds' | 'testCaseIds';

/** One list of the form: which of these records are chosen. Its functions stay the same. */
export function useChoice(form: AnalysisForm, name: Field, records: readonly { id: string }[]) {
  const { control, getValues, setValue } = form;
  const { field, fieldState } = useController({ control, name });
  const message = useFieldMessage();
  const ids = useMemo(() => new Set(field.value), [field.value]);

  const choose = useCallback(
    (next: string[]) => setValue(name, next, { shouldValidate: true }),
    [setValue, name],
  );
  const toggle = useCallback(
    ({ id }: { id: string }) => {
      const current = getValues(name);
      choose(current.includes(id) ? current.filter((other) => other !== id) : [...current, id]);
    },
    [getValues, name, choose],
  );
  return {
    ids,
    toggle,
    /** For the block around the records. */
    block: {
      selected: records.filter(({ id }) => ids.has(id)).length,
      total: records.length,
      onToggleAll: (all: boolean) => choose(all ? records.map(({ id }) => id) : []),
      error: message(fieldState.error),
      // Gets the focus when something has to be chosen and nothing is.
      selectAllRef: field.ref,
    },
  };
}
