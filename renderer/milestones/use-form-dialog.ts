import { useKeptPlace } from '../core/session/kept-work.ts';

type Opening<Item> = {
  /** Another one for each opening, as the last form may still be fading out. */
  key: number;
  opened: boolean;
  /** What the form is about, as the user saw it; nothing for a new record. */
  item?: Item;
};

/** A dialog whose form is made anew for each opening. The name is that of its place. */
export function useFormDialog<Item = never>(name: string) {
  const [dialog, setDialog] = useKeptPlace<Opening<Item>>(name, { key: 0, opened: false });
  return {
    ...dialog,
    open: (item?: Item) => setDialog(({ key }) => ({ key: key + 1, opened: true, item })),
    close: () => setDialog((latest) => ({ ...latest, opened: false })),
  };
}
