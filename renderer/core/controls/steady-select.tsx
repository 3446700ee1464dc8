import { Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';
import { useEmptyMessage } from './use-empty-message.ts';

/** Always the same one: a new one with each drawing would be noted as another list for ever. */
const unread: NonNullable<SelectProps<string>['data']> = [];

/**
 * A select whose options don't change while it is open. A list that is read again every few seconds would move under
 * the keys, and Enter would choose a neighbour.
 */
export function SteadySelect({ data: read, ...select }: SelectProps<string>) {
  const nothingFoundMessage = useEmptyMessage(read);
  const data = read ?? unread;
  const [isOpen, setIsOpen] = useState(false);
  const [still, setStill] = useState<typeof data>([]);
  // A list that was opened while it was empty is filled once.
  const shown = isOpen && still.length > 0 ? still : data;
  if (isOpen && shown !== still) setStill(shown);
  return (
    <Select
      nothingFoundMessage={nothingFoundMessage}
      {...select}
      data={shown}
      onDropdownOpen={() => {
        setStill(data);
        setIsOpen(true);
      }}
      onDropdownClose={() => setIsOpen(false)}
    />
  );
}
