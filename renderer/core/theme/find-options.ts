import { type ComboboxItem, defaultOptionsFilter, type OptionsFilter, type Primitive } from '@mantine/core';
import { inOneForm } from '../language/one-form.ts';

const withLabel = <Item extends ComboboxItem<Primitive>>(option: Item) => ({
  ...option,
  label: inOneForm(option.label),
});

/** Finds the options of a list that hold the typed text, however its letters are written. */
export const findOptions: OptionsFilter<Primitive> = ({ options, search, limit }) =>
  defaultOptionsFilter({
    options: options.map((option) =>
      'items' in option ? { ...option, items: option.items.map(withLabel) } : withLabel(option),
    ),
    search: inOneForm(search),
    limit,
  });
