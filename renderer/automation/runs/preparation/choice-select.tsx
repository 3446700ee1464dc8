import type { SelectProps } from '@mantine/core';
import { SteadySelect } from '../../../core/controls/steady-select.tsx';
import { executionFieldClasses } from '../execution-classes.ts';

type Props = Pick<SelectProps<string>, 'label' | 'data' | 'disabled' | 'placeholder' | 'renderOption'> & {
  name: string;
  value: string;
  onChange: (value: string) => void;
  clearable?: boolean;
};

/** One of the choices that make up a run. An empty text stands for none. */
export function ChoiceSelect({ name, value, onChange, clearable = true, ...select }: Props) {
  return (
    <SteadySelect
      {...select}
      classNames={executionFieldClasses(name)}
      value={value || null}
      onChange={(chosen) => onChange(chosen ?? '')}
      searchable
      clearable={clearable}
      // Enter on the chosen option would otherwise empty the field.
      allowDeselect={false}
      withAsterisk
    />
  );
}
