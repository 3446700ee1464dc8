import type { SelectProps } from '@mantine/core';
import { SteadySelect } from '../../core/controls/steady-select.tsx';
import { selectClasses } from '../../core/forms/field-classes.ts';

type Props = Pick<
  SelectProps<string>,
  'label' | 'data' | 'disabled' | 'placeholder' | 'renderOption' | 'clearable' | 'withAsterisk' | 'error'
> & {
  /** The class of the element. */
  element: string;
  value: string;
  onChange: (value: string) => void;
};

/** One choice among many. An empty text stands for none. */
export function ChoiceSelect({ element, value, onChange, clearable = true, ...select }: Props) {
  return (
    <SteadySelect
      {...select}
      classNames={selectClasses(element)}
      value={value || null}
      onChange={(chosen) => onChange(chosen ?? '')}
      searchable
      selectFirstOptionOnChange
      clearable={clearable}
      // Enter on the chosen option would otherwise empty the field.
      allowDeselect={false}
      // Drawing thousands of options takes long; typing finds the rest.
      limit={200}
    />
  );
}
