import { type FormEvent, useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { inOneForm } from '../../../core/language/one-form.ts';
import { dropHalfTyped, findHalfTyped, keepHalfTyped } from '../../../core/session/half-typed.ts';
import { useTitlesRoom } from './titled-project.ts';
import { findTitleProblem } from './use-title-form.ts';

/**
 * A row's field for one title. React doesn't control its text, as a redraw would interrupt an input method that is
 * composing a syllable. What was typed is there again when the row is back, whatever took it away.
 */
export function useTitleField<Seen extends { title: string } | undefined>(rowKey: string, record: Seen) {
  const room = useTitlesRoom();
  const input = useRef<HTMLInputElement>(null);
  const [kept] = useState(() => findHalfTyped<Seen>(room, rowKey));
  const [seen] = useState(() => (kept ? kept.seen : record));
  const title = seen?.title ?? '';
  const [error, setError] = useState<MessageKey>();

  useEffect(() => {
    // A field that is back takes the focus from nothing else.
    if (!kept || document.activeElement === document.body) input.current?.focus();
  }, [kept]);

  return {
    input,
    error,
    /** The record as it was when the user began. */
    seen,
    fieldProps: {
      defaultValue: kept?.text ?? title,
      onInput: ({ currentTarget: { value } }: FormEvent<HTMLInputElement>) => {
        if (value === title) dropHalfTyped(room, rowKey);
        else keepHalfTyped(room, rowKey, { text: value, seen });
      },
    },
    /** The typed title, which the caller sends now; undefined when something is wrong with it. */
    take(): string | undefined {
      const typed = inOneForm(input.current?.value.trim() ?? '');
      const problem = findTitleProblem(typed);
      setError(problem);
      if (problem) return undefined;
      dropHalfTyped(room, rowKey);
      return typed;
    },
    giveUp: () => dropHalfTyped(room, rowKey),
  };
}
