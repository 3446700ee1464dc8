import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../shared/catalogs/catalogs.ts';
import { hasSucceeded } from '../../core/forms/has-succeeded.ts';
import { useLostFocus } from './focus/use-lost-focus.ts';

export const maxTitleLength = 500;

type Options = {
  onSubmit: (title: string) => unknown;
  onClose: () => void;
};

/**
 * What both small title forms do. The field keeps its own text, as an input method that is composing a syllable
 * must not be interrupted by a redraw.
 */
export function useTitleForm({ onSubmit, onClose }: Options) {
  const input = useRef<HTMLInputElement>(null);
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const [error, setError] = useState<MessageKey>();

  // A disabled field loses the focus.
  useEffect(() => {
    if (!isBusy) input.current?.focus();
  }, [isBusy]);
  // The dialog about the failure cannot give it back, as it opened while the field was disabled.
  useLostFocus(hasFailed, () => input.current?.focus());

  async function submit(): Promise<void> {
    if (isRunning.current) return;
    const title = input.current?.value.trim() ?? '';
    const problem = findTitleProblem(title);
    setError(problem);
    if (problem) return;
    isRunning.current = true;
    setIsBusy(true);
    setHasFailed(false);
    const save = async () => onSubmit(title);
    const isDone = await hasSucceeded(save());
    isRunning.current = false;
    setIsBusy(false);
    setHasFailed(!isDone);
    if (isDone) onClose();
  }

  return {
    input,
    isBusy,
    error,
    submit,
    cancel: () => {
      if (!isRunning.current) onClose();
    },
  };
}

export function findTitleProblem(title: string): MessageKey | undefined {
  if (!title) return 'validation.titleRequired';
  return title.length > maxTitleLength ? 'testcases.quickAdd.titleValidation' : undefined;
}

/** Whether a key belongs to the text that an input method is still composing. */
export const isComposing = ({ nativeEvent }: KeyboardEvent) =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;
