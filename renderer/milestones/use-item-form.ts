import { useState } from 'react';
import type { FieldValues, Resolver } from 'react-hook-form';
import { announce } from '../core/controls/news/announce.ts';
import type { SeenChange } from '../core/data/writes/change-seen-record.ts';
import { useKeptForm } from '../core/forms/use-kept-form.ts';
import { useTranslation } from '../core/language/use-translation.ts';

type Options<Item, Values extends FieldValues, Output> = {
  /** Under which typed text comes back after an expired session. */
  name: string;
  resolver: Resolver<Values, unknown, Output>;
  /** The record that is edited, as it was read last; none when a new one is made. */
  item: Item | undefined;
  valuesOf: (item: Item | undefined) => Values;
  create: (output: Output) => Promise<Item>;
  update: (change: SeenChange<Item, Output>) => Promise<Item>;
};

/**
 * Keeps a form that makes a record or changes one. What is typed while a new record is stored counts as a change of it
 * afterwards.
 */
export function useItemForm<Item extends object, Values extends FieldValues, Output extends FieldValues>({
  name,
  resolver,
  item: known,
  valuesOf,
  create,
  update,
}: Options<Item, Values, Output>) {
  const { t } = useTranslation();
  const [made, setMade] = useState<Item>();
  const item = known ?? made;
  const { form, record, messageOf } = useKeptForm({ name, resolver, stored: valuesOf(item) });
  const { isDirty } = form.formState;
  return {
    form,
    record,
    messageOf,
    /** Another save changes the record that this form has made. */
    isMade: made !== undefined,
    /** Answers whether everything is stored. */
    async save(output: Output): Promise<boolean> {
      if (item && !isDirty) return true;
      const isStored = await record.save(output, async (change, seen) => {
        const stored = item ? await update({ seen: { ...item, ...seen }, change }) : await create(output);
        if (!item) setMade(stored);
        return valuesOf(stored);
      });
      if (isStored) announce(t('common.news.saved', { title: output.title ?? output.name }));
      return isStored;
    },
  };
}
