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
  // The key changes with each opening, as the last form may still be fading out.
  const [{ key, record }, setOpening] = useState<Opening<Item>>({ key: 0 });
  const current = record && (records.find(({ id }) => id === record.id) ?? record);
  const [isRefused, setIsRefused] = useState(false);

  return {
    opened,
    key,
    creation,
    /** The record that is edited, as it was read last. */
    current,
    /** The state that a change is based on; after a refusal it is the newest one, which the user has seen by then. */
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
