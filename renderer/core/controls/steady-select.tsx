import { Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';

/**
 * A select whose list stands still while it is open. One that is read again every few seconds would move under the
 * keys, and Enter would choose a neighbour.
 */
export function SteadySelect({ data, ...select }: SelectProps<string>) {
  const [opened, setOpened] = useState<typeof data>();
  return (
    <Select
      {...select}
      data={opened ?? data}
      onDropdownOpen={() => setOpened(data)}
      onDropdownClose={() => setOpened(undefined)}
    />
  );
}
