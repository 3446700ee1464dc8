import { useState } from 'react';
import { useRepeatableCreate } from '../core/data/repeatable-create.ts';

type Opening<Item> = {
  /** Another one for each form. */
  key: number;
  /** The record that is edited, as the user saw it; none when a new one is made. */
  record?: Item;
};

/** The dialog in which the records of a list are made and changed. */
export function useRecordDialog<Item extends { id: string }>(records: readonly Item[]) {
  const creation = useRepeatableCreate();
  const [opened, setOpened] = useState(false);
  // A form that still fades away stays as it is; the next opening shows another one.
  const [{ key, record }, setOpening] = useState<Opening<Item>>({ key: 0 });
  const current = record && (records.find(({ id }) => id === record.id) ?? record);
  const [isRefused, setIsRefused] = useState(false);

  return {
    opened,
    key,
    creation,
    /** The record that is edited, as it was read last. */
    current,
    /** What a change names as its origin. After a refusal the user has seen what others have changed. */
    origin: isRefused ? current : record,
    noteRefusal: () => setIsRefused(true),
    open: (next?: Item) => {
      creation.forget();
      setIsRefused(false);
      setOpening({ key: key + 1, record: next });
      setOpened(true);
    },
    close: () => {
      creation.forget();
      setOpened(false);
    },
  };
}
