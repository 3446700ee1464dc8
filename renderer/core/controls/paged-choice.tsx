import { Select, type SelectProps, Stack } from '@mantine/core';
import type { ComponentProps } from 'react';
import { PageControl } from './page-control.tsx';

type Props = Pick<SelectProps<string>, 'label' | 'data' | 'disabled' | 'classNames' | 'required'> & {
  /** An empty text stands for none. */
  value: string;
  onChange: (value: string) => void;
  /** Of the list that the options come from; missing for one that always has a single page. */
  pages?: Omit<ComponentProps<typeof PageControl>, 'disabled'>;
};

/** Picks a record from one page of a list, with the way to the other pages below. */
export function PagedChoice({ value, onChange, pages, ...select }: Props) {
  return (
    <Stack gap="xs">
      <Select
        {...select}
        value={value || null}
        onChange={(id) => onChange(id ?? '')}
        searchable
        clearable
        // Enter on the chosen option would otherwise empty the field.
        allowDeselect={false}
      />
      {pages && <PageControl {...pages} disabled={select.disabled} />}
    </Stack>
  );
}
