import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { useLostFocus } from '../../../core/controls/focus/use-lost-focus.ts';
import { awaitSuccess } from '../../../core/forms/await-success.ts';
import { inOneForm } from '../../../core/language/one-form.ts';

export const maxTitleLength = 500;

/** The dialog around a field. It has the focus while the field is disabled, as keys do no harm there. */
const restingPlace = (input: HTMLElement | null) => input?.closest<HTMLElement>('[role="dialog"]') ?? null;

/**
 * What a dialog for one title does. React doesn't control the field's text, as a redraw would interrupt an input method
 * that is composing a syllable. After success the form stays busy until it is gone.
 */
export function useTitleForm({ onSubmit }: { onSubmit: (title: string) => unknown }) {
  const input = useRef<HTMLInputElement>(null);
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const [error, setError] = useState<MessageKey>();

  useEffect(() => input.current?.focus(), []);
  // Only from the resting place or nowhere: the user may have gone on to another form.
  useLostFocus(
    hasFailed,
    () => input.current?.focus(),
    () => restingPlace(input.current),
  );

  async function submit(): Promise<void> {
    if (isRunning.current) return;
    const title = inOneForm(input.current?.value.trim() ?? '');
    const problem = findTitleProblem(title);
    setError(problem);
    if (problem) return;
    isRunning.current = true;
    restingPlace(input.current)?.focus({ preventScroll: true });
    setIsBusy(true);
    setHasFailed(false);
    const save = async () => onSubmit(title);
    if (await awaitSuccess(save())) return;
    isRunning.current = false;
    setIsBusy(false);
    setHasFailed(true);
  }

  return { input, isBusy, error, submit };
}

export function findTitleProblem(title: string): MessageKey | undefined {
  if (!title) return 'validation.titleRequired';
  return title.length > maxTitleLength ? 'testcases.quickAdd.titleValidation' : undefined;
}

/** Whether a key belongs to the text that an input method is still composing. */
export const isComposing = ({ nativeEvent }: KeyboardEvent) =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;
