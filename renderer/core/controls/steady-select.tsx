import { Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';

/**
 * A select whose options don't change while it is open. A list that is read again every few seconds would move under
 * the keys, and Enter would choose a neighbour.
 */
export function SteadySelect({ data = [], ...select }: SelectProps<string>) {
  const [isOpen, setIsOpen] = useState(false);
  const [still, setStill] = useState<typeof data>([]);
  // A list that was opened while it was empty is filled once.
  const shown = isOpen && still.length > 0 ? still : data;
  if (isOpen && shown !== still) setStill(shown);
  return (
    <Select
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
