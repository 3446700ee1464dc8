import { Select, type SelectProps, Stack } from '@mantine/core';
import { PageControl } from './page-control.tsx';

type Props = Pick<SelectProps<string>, 'label' | 'data' | 'disabled' | 'classNames' | 'error'> & {
  /** An empty text stands for none. */
  value: string;
  onChange: (value: string) => void;
  page: number;
  /** Unknown while the list is not read. */
  totalPages: number | undefined;
  onPageChange: (page: number) => void;
};

/** Picks a record from one page of a list, with the way to the other pages below. */
export function PagedChoice({ value, onChange, page, totalPages, onPageChange, ...select }: Props) {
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
      <PageControl totalPages={totalPages} page={page} onChange={onPageChange} disabled={select.disabled} />
    </Stack>
  );
}
