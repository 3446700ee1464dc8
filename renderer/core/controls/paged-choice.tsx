import { Select, type SelectProps, Stack } from '@mantine/core';
import type { ComponentProps, ReactNode } from 'react';
import { PageControl } from './page-control.tsx';
import { useEmptyMessage } from './use-empty-message.ts';

type Option = { value: string; label: string };

type Props = Omit<SelectProps<string>, 'data' | 'value' | 'onChange'> & {
  /** The options on the current page. */
  data: Option[] | undefined;
  /** The chosen one, which may stand on another page. */
  chosen?: Option | undefined;
  /** An empty text stands for none. */
  value: string;
  onChange: (value: string) => void;
  /** The pages of the list; missing for a list that always has a single one. */
  pages?: ComponentProps<typeof PageControl>;
  /** What else is to be said of the list. */
  children?: ReactNode;
};

/** Picks a record from one page of a list, with the way to the other pages below. */
export function PagedChoice(props: Props) {
  const nothingFoundMessage = useEmptyMessage(props.data);
  const { data = [], chosen, value, onChange, pages, children, ...select } = props;
  const isElsewhere = chosen && !data.some((option) => option.value === chosen.value);
  return (
    <Stack gap="xs">
      <Select
        searchable
        clearable
        nothingFoundMessage={nothingFoundMessage}
        {...select}
        data={isElsewhere ? [chosen, ...data] : data}
        value={value || null}
        onChange={(id) => onChange(id ?? '')}
        // Enter on the chosen option would otherwise empty the field.
        allowDeselect={false}
      />
      {pages && <PageControl disabled={select.disabled} {...pages} />}
      {children}
    </Stack>
  );
}
