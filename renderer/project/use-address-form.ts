import { type FormEvent, useEffect, useRef, useState } from 'react';
import type { DefaultValues, Path } from 'react-hook-form';
import type { z } from 'zod';
import { isSameValue } from '../core/data/writes/same-value.ts';
import { describeApiError } from '../core/errors/describe-api-error.ts';
import { keepFailedWrite } from '../core/errors/failed-writes.ts';
import { schemaResolver } from '../core/forms/schema-resolver.ts';
import { useKeptForm } from '../core/forms/use-kept-form.ts';
import { isCancelled } from '../core/transport/request-failure.ts';

type Options<Entry> = {
  /** Under which the form comes back after a new sign-in. */
  name: string;
  schema: z.ZodType<Entry, Entry>;
  nobody: Entry;
  send: (entry: Entry) => Promise<unknown>;
  /** Tells of a failure while the address still stands in the form. */
  showFailure: (error: unknown) => void;
};

/**
 * A form that sends one address after the other. The next one can be typed at once in place of the one that is on its
 * way, which isn't lost then if it fails.
 */
export function useAddressForm<Entry extends { email: string }>({
  schema,
  nobody,
  ...options
}: Options<Entry>) {
  const defaultValues = nobody as DefaultValues<Entry>;
  const field = 'email' as Path<Entry>;
  const [sent, setSent] = useState<string[]>([]);
  const sending = useRef(new Set<string>());
  const isOnItsWay = ({ email }: Entry) => sent.includes(email.trim());
  const { form } = useKeptForm<Entry, Entry>({
    name: options.name,
    resolver: schemaResolver(schema),
    initial: nobody,
    isUnsaved: (entry) => entry.email !== '' && !isOnItsWay(entry),
  });
  const isSending = isOnItsWay(form.watch());

  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const isInForm = ({ email }: Entry) => isOpen.current && String(form.getValues(field)).trim() === email;
  function startAnew(stored: Entry): void {
    const { email: _typed, ...next } = form.getValues();
    const { email: _stored, ...last } = stored;
    // A role that was chosen meanwhile is meant for the next one.
    form.reset(isSameValue(next, last) ? defaultValues : { ...defaultValues, ...next });
  }
  function tellFailure(entry: Entry, error: unknown): void {
    const reason = describeApiError(error).message;
    if (isInForm(entry)) options.showFailure(error);
    else keepFailedWrite({ what: entry.email, reason, retry: () => void deliver(entry) });
  }
  async function deliver(entry: Entry): Promise<void> {
    // Enter pressed twice counts once, even before the first press shows.
    if (sending.current.has(entry.email)) return;
    sending.current.add(entry.email);
    setSent([...sending.current]);
    try {
      await options.send(entry);
      if (isInForm(entry)) startAnew(entry);
    } catch (error) {
      // What a session had under way is nothing for the next user.
      if (!isCancelled(error)) tellFailure(entry, error);
    }
    sending.current.delete(entry.email);
    setSent([...sending.current]);
  }

  const submit = (event: FormEvent<HTMLFormElement>) => {
    const address = event.currentTarget.elements.namedItem(field);
    if (address instanceof HTMLInputElement && schema.safeParse(form.getValues()).success) {
      // At once, as the next key begins the next address.
      address.focus();
      address.select();
    }
    void form.handleSubmit(deliver)(event);
  };
  return { form, submit, isSending };
}
