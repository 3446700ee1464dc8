import { useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { awaitSuccess } from '../../../core/forms/await-success.ts';
import { findTitleProblem, type TitleFormOptions } from './use-title-form.ts';

/** How long the form stays open for the next title once all are stored. */
const lingerTime = 1000;

/**
 * Takes titles one after another, also while those before are still being saved. One that is refused comes back into
 * the field, and what was entered or begun after it waits until that is settled.
 */
export function useTitleQueue({ onSubmit, onClose }: TitleFormOptions) {
  const input = useRef<HTMLInputElement>(null);
  const queue = useRef<string[]>([]);
  const begun = useRef('');
  const isSaving = useRef(false);
  const isNextWanted = useRef(false);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [isBusy, setIsBusy] = useState(false);
  const [waiting, setWaiting] = useState<string[]>([]);
  const [error, setError] = useState<MessageKey>();

  useEffect(() => {
    input.current?.focus();
    return () => clearTimeout(closing.current);
  }, []);

  function stayOpen(): void {
    clearTimeout(closing.current);
    closing.current = undefined;
  }

  function fill(title: string): void {
    if (input.current) input.current.value = title;
  }

  function submit(): void {
    input.current?.focus();
    const title = input.current?.value.trim() ?? '';
    // Enter in the empty field asks for the next title, for which the form is open already.
    isNextWanted.current = !title && (isSaving.current || closing.current !== undefined);
    stayOpen();
    if (isNextWanted.current) return;
    const problem = findTitleProblem(title);
    setError(problem);
    if (problem) return;
    if (isSaving.current) queue.current.push(title);
    else queue.current.unshift(title);
    goOn();
  }

  /** Brings back what was being typed when a title was refused, and saves the titles that wait. */
  function goOn(): void {
    fill(begun.current);
    begun.current = '';
    if (isSaving.current) setWaiting(queue.current.slice(1));
    else void saveAll();
  }

  async function saveAll(): Promise<void> {
    isSaving.current = true;
    setIsBusy(true);
    let isRefused = false;
    while (queue.current[0] && !isRefused) {
      const title = queue.current[0];
      setWaiting(queue.current.slice(1));
      const save = async () => onSubmit(title);
      isRefused = !(await awaitSuccess(save()));
      queue.current.shift();
      if (!isRefused) continue;
      begun.current = input.current?.value ?? '';
      fill(title);
    }
    isSaving.current = false;
    setIsBusy(false);
    if (!input.current?.value && !isNextWanted.current) {
      closing.current = setTimeout(() => !input.current?.value && onClose(), lingerTime);
    }
  }

  function cancel(): void {
    setError(undefined);
    isNextWanted.current = false;
    if (isSaving.current) fill('');
    else if (queue.current.length > 0 || begun.current) goOn();
    else onClose();
  }

  return { input, isBusy, waiting, error, submit, cancel };
}
