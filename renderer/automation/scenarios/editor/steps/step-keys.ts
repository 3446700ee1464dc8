/*
 * Holds the step shortcuts as text for display and, separately, the key checks that carry them
 * out, so a change to one needs the same change in the other. Delete is listed but not handled in
 * `pressStepKey`, as it has to go on deleting text in the fields; the list handles it.
 */
import type { KeyboardEvent } from 'react';
import type { StepEdits } from './create-step-edits.ts';

/** The shortcuts of the step editor, written as `aria-keyshortcuts` wants them. */
export const stepShortcuts = {
  up: 'Alt+ArrowUp',
  down: 'Alt+ArrowDown',
  duplicate: 'Control+D',
  add: 'Control+Enter',
  remove: 'Delete',
} as const;

const readable = { ArrowUp: '↑', ArrowDown: '↓', Control: 'Ctrl' };

/**
 * Turns `Control+D` into `Ctrl+D` and `Alt+ArrowUp` into `Alt+↑`.
 */
export const describeShortcut = (shortcut: string) =>
  Object.entries(readable).reduce((text, [key, sign]) => text.replace(key, sign), shortcut);

/** Answers whether the key was one of them. */
export function pressStepKey(event: KeyboardEvent, edits: StepEdits, add: () => void): boolean {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  // The meta key counts as Control. The letter is compared in lower case below, as caps lock makes
  // it `D`.
  const isCommand = (ctrlKey || metaKey) && !altKey && !shiftKey;
  if (altKey && !ctrlKey && key === 'ArrowUp') edits.move(-1);
  else if (altKey && !ctrlKey && key === 'ArrowDown') edits.move(1);
  else if (isCommand && key.toLowerCase() === 'd') edits.duplicate();
  else if (isCommand && key === 'Enter') add();
  else return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}
